import type { ThreadMessage } from '@wemblix/schema/thread';
import { isSecretAskBlock } from '../approvals/askBlocks';
import { isSameValue } from '../state/sameValue';
import { newClientId } from '../text/clientId';

const isOpenAsk = (block: ThreadMessage['blocks'][number]) =>
  block.kind === 'ask' && block.status !== 'answered';

type AskingMessage = Pick<ThreadMessage, 'id' | 'blocks'>;

/** The number of unanswered questions in a message. */
export const openAskCount = ({ blocks }: AskingMessage): number => blocks.filter(isOpenAsk).length;

/**
 * Creates nonces that make answers idempotent: a retry of the same answer gets the same nonce. If
 * the message has changed since, the same answer is a new one. Secrets get a new nonce each time,
 * since comparing them would require storing them.
 */
export function createAnswerNonces() {
  const tried = new Map<string, { given: unknown; nonce: string }>();
  return (message: AskingMessage, answer: unknown): string => {
    if (message.blocks.some((block) => isOpenAsk(block) && isSecretAskBlock(block)))
      return newClientId();
    const given = [message.blocks, answer];
    const last = tried.get(message.id);
    if (last && isSameValue(last.given, given)) return last.nonce;
    const nonce = newClientId();
    tried.set(message.id, { given, nonce });
    return nonce;
  };
}
