import { messageReaction } from '@wemblix/client/messages';
import { settleChange } from '@wemblix/client/server';
import { newClientId } from '@wemblix/client/text';
import type { MessageReaction } from '@wemblix/schema/thread';

import type { ThreadHistory } from '../history/threadHistory';

/**
 * Reacts to messages. The server may have a reaction whose answer was lost: tried again, it must not
 * count twice.
 */
export function createReactions({ target, rpc, latest }: ThreadHistory) {
  /** Each with how many were there before. */
  const tried = new Map<string, { clientNonce: string; before: number }>();

  /** Answers what the server told, if its answer came. `refresh` loads the conversation anew. */
  return async (messageId: string, reaction: MessageReaction, refresh: () => Promise<unknown>) => {
    const count = () =>
      (latest()?.messages ?? []).filter(
        (message) =>
          message.replyToMessageId === messageId && messageReaction(message) === reaction,
      ).length;
    const key = `${messageId} ${reaction}`;
    const attempt = tried.get(key) ?? { clientNonce: newClientId(), before: count() };
    tried.set(key, attempt);
    const { clientNonce, before } = attempt;
    const request = rpc('threads/react', { ...target, messageId, reaction, clientNonce });
    const reply = await settleChange(request, async () => {
      await refresh();
      return count() > before;
    });
    tried.delete(key);
    return reply;
  };
}
