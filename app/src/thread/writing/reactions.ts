import { newClientId } from '@wemblix/client/text';
import type { MessageReaction } from '@wemblix/schema/thread';

import type { ThreadHistory } from '../history/threadHistory';

/** Returns a function that sends a reaction. Retries use the same nonce and are idempotent. */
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
