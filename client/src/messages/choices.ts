import type { BlockOfKind, MessageBlock } from '@wemblix/schema/thread';

type Choice = BlockOfKind<'choice'>;

/** The `answerId` of a choice that the user closed without choosing. */
export const DISMISSED_CHOICE_ANSWER_ID = '_dismissed';

/** Dismisses choices that the user closed on this device. Returns the same blocks if none. */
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

/** The options to render: after an answer, only the chosen one. */
export const choiceCardOptions = ({
  answerId,
  options,
}: Pick<Choice, 'answerId' | 'options'>): Choice['options'] =>
  answerId ? options.filter(({ id }) => id === answerId) : options;

/** The first question of a new bot. It arrives in English and is translated in the app. */
export const isEnglishFirstUseChoice = ({ question }: Pick<Choice, 'question'>): boolean =>
  question === 'What do you want me on first?';
