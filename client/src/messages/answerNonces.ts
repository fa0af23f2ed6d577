import type { ThreadMessage } from '@wemblix/schema/thread';
import { isSecretAskBlock } from '../approvals/askBlocks';
import { isSameValue } from '../state/sameValue';
import { newClientId } from '../text/clientId';

const isOpenAsk = (block: ThreadMessage['blocks'][number]) =>
  block.kind === 'ask' && block.status !== 'answered';

type AskingMessage = Pick<ThreadMessage, 'id' | 'blocks'>;

/** How many of its questions still wait. */
export const openAskCount = ({ blocks }: AskingMessage): number => blocks.filter(isOpenAsk).length;

/**
 * Names answers. One that is tried again keeps its name, by which the server knows that it has it. A
 * message can ask again: the same words then are another answer. Secrets get a new name each time,
 * since to compare them would mean to keep them.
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
