import type { AskBlock, MessageBlock } from '@wemblix/schema/thread';

const APPROVAL_ANSWERS = ['allow', 'always', 'deny'];

/** Does the question ask for leave to act? Its answers are then fixed. */
export function isApprovalAskBlock(block: MessageBlock): block is AskBlock {
  if (block.kind !== 'ask' || !block.approvalEffectId) return false;
  const answers = block.actions?.map(({ id }) => id) ?? [];
  return (
    answers.includes('allow') &&
    answers.includes('deny') &&
    answers.every((id) => APPROVAL_ANSWERS.includes(id))
  );
}

/** Does the question ask for a secret, whose typed value is never shown? */
export const isSecretAskBlock = (block: MessageBlock): block is AskBlock =>
  block.kind === 'ask' && block.input === 'secret' && !block.approvalEffectId;

/** What the title of a card holds with a backslash before it, so that no markdown comes of it. */
export const CARD_TITLE_ESCAPED_CHARACTERS = /[\\`*_[\]<>~|]/;
