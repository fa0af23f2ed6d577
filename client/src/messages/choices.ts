import type { BlockOfKind, MessageBlock } from '@wemblix/schema/thread';

type Choice = BlockOfKind<'choice'>;

/** The answer of a choice that the user closed without choosing. */
export const DISMISSED_CHOICE_ANSWER_ID = '_dismissed';

/** Closes the choices that the user closed on this device. The very same blocks if there are none. */
export function applyLocalChoiceDismissals(
  blocks: MessageBlock[],
  questions: ReadonlySet<string>,
): MessageBlock[] {
  const isClosed = (block: MessageBlock) =>
    block.kind === 'choice' && !block.answerId && questions.has(block.question);
  if (!blocks.some(isClosed)) return blocks;
  return blocks.map((block) =>
    isClosed(block) ? ({ ...block, answerId: DISMISSED_CHOICE_ANSWER_ID } as MessageBlock) : block,
  );
}

/** Once a choice is made, only what was chosen is left of it. */
export const choiceCardOptions = ({
  answerId,
  options,
}: Pick<Choice, 'answerId' | 'options'>): Choice['options'] =>
  answerId ? options.filter(({ id }) => id === answerId) : options;

/** The first question of a new bot: it comes in English, and the app has it in every language. */
export const isEnglishFirstUseChoice = ({ question }: Pick<Choice, 'question'>): boolean =>
  question === 'What do you want me on first?';
