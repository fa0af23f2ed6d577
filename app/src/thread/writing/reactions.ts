import { newClientId } from '@wemblix/client/text';
import type { MessageReaction } from '@wemblix/schema/thread';

import type { ThreadHistory } from '../history/threadHistory';

/** Reacts to messages. A reaction that failed keeps its nonce for the next try, so that it counts once. */
export function createReactions({ target, rpc }: Pick<ThreadHistory, 'target' | 'rpc'>) {
  const nonces = new Map<string, string>();
  return async (messageId: string, reaction: MessageReaction) => {
    const key = `${messageId} ${reaction}`;
    const clientNonce = nonces.get(key) ?? newClientId();
    nonces.set(key, clientNonce);
    const reply = await rpc('threads/react', { ...target, messageId, reaction, clientNonce });
    nonces.delete(key);
    return reply;
  };
}
