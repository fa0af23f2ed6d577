import type { AskBlock, MessageBlock } from '@wemblix/schema/thread';

const APPROVAL_ANSWERS = ['allow', 'always', 'deny'];

/** Whether the question is an approval request, which has a fixed set of answers. */
export function isApprovalAskBlock(block: MessageBlock): block is AskBlock {
  if (block.kind !== 'ask' || !block.approvalEffectId) return false;
  const answers = block.actions?.map(({ id }) => id) ?? [];
  return (
    answers.includes('allow') &&
    answers.includes('deny') &&
    answers.every((id) => APPROVAL_ANSWERS.includes(id))
  );
}

/** Whether the question asks for a secret. The typed value is never displayed. */
export const isSecretAskBlock = (block: MessageBlock): block is AskBlock =>
  block.kind === 'ask' && block.input === 'secret' && !block.approvalEffectId;

/** Characters to escape in card titles, so that they are not parsed as Markdown. */
export const CARD_TITLE_ESCAPED_CHARACTERS = /[\\`*_[\]<>~|]/;
