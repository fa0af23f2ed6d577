/*
 * Checks that a local dismissal marks only unanswered choices whose question was closed, and which
 * options a card shows before and after an answer.
 */
import type { BlockOfKind, MessageBlock } from '@wemblix/schema/thread';
import { applyLocalChoiceDismissals, choiceCardOptions } from './choices';

const text: MessageBlock = { kind: 'text', text: 'a' };
const choice: BlockOfKind<'choice'> = {
  kind: 'choice',
  question: 'First?',
  options: ['a', 'b'].map((id) => ({ id, letter: id, label: id })),
};

test('dismisses only open choices', () => {
  const open = [text, choice];
  const made = [{ ...choice, answerId: 'a' }];
  const closed = new Set(['First?']);
  expect(applyLocalChoiceDismissals(open, closed)).toEqual([
    text,
    { ...choice, answerId: '_dismissed' },
  ]);
  // `toBe` compares identity: without a change the very same array must come back, not a copy.
  expect(applyLocalChoiceDismissals(open, new Set())).toBe(open);
  expect(applyLocalChoiceDismissals(made, closed)).toBe(made);
  expect(choiceCardOptions(made[0]!)).toEqual([choice.options[0]]);
  expect(choiceCardOptions(choice)).toBe(choice.options);
});
