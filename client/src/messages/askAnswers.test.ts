/*
 * Follows an answer from the messages that can take one, through typed text or a selection and the
 * fields to send, back to a restored selection and readable text.
 */
import type { AskBlock } from '@wemblix/schema/thread';
import { aMessage, aRun, aThread } from '../testing';
import {
  answerableAskMessageIds,
  askAnswerFields,
  askAnswerSelection,
  askAnswerText,
  choiceAnswerPrompt,
  dismissableAskMessageIds,
  presentChoicePrompt,
  resolveAskChoice,
} from './askAnswers';

const actions = [
  { id: 'a', label: 'Alpha' },
  { id: 'b', label: ' Beta' },
  { id: 'alpha', label: 'Third' },
];
const ask = (own: Partial<AskBlock> = {}): AskBlock => ({ kind: 'ask', text: 'Which?', ...own });

test('questions are answerable while their run waits for input', () => {
  const waiting = aRun({ id: 'waiting', status: 'waiting_input', userId: 'ada' });
  const message = (id: string, runId: string, ...blocks: AskBlock[]) =>
    aMessage({ id, runId, blocks });
  const thread = aThread({
    run: aRun({ id: 'other', status: 'waiting_input' }),
    activeRuns: [waiting, aRun({ id: 'busy' })],
    messages: [
      message('answered', 'waiting', ask({ status: 'answered' })),
      message('second', 'waiting', ask({ status: 'answered' }), ask({ input: 'secret' })),
      message('open', 'waiting', ask()),
      message('busy', 'busy', ask()),
      message('other', 'other', ask()),
    ],
  });
  // "second" counts because one of its two questions is open. "other" doesn't, since `run` is
  // ignored while `activeRuns` is given, even if that is empty.
  expect([...answerableAskMessageIds(thread)]).toEqual(['second', 'open']);
  expect([...answerableAskMessageIds({ ...thread, activeRuns: undefined })]).toEqual(['other']);
  expect(answerableAskMessageIds({ ...thread, activeRuns: [] }).size).toBe(0);
  // Dismissing is limited to secrets in the user's own runs, which leaves out the plain question
  // in "open".
  expect([...dismissableAskMessageIds(thread, 'ada')]).toEqual(['second']);
  expect(dismissableAskMessageIds(thread, 'bob').size).toBe(0);
});

// Ids are compared first, and exactly: "alpha" finds the third action, while " ALPHA " matches no
// id and falls back to the label of the first.
test.each([
  [' ALPHA ', 'a'],
  ['alpha', 'alpha'],
  ['beta', 'b'],
  ['A', undefined],
  [' ', undefined],
])('%j selects the action %s', (text, id) => {
  expect(resolveAskChoice(text, actions)?.id).toBe(id);
});

// A single choice without other text is sent as its id. Otherwise the answer joins the labels in
// the order offered, and an id that is gone voids the whole selection.
test.each([
  [{ choices: ['b'] }, { answer: 'b' }],
  [{ choices: ['alpha', 'a'] }, { answer: 'Alpha, Third', choices: ['a', 'alpha'] }],
  [
    { choices: ['a'], other: ' x ' },
    { answer: 'Alpha, x', choices: ['a'], other: 'x' },
  ],
  [{ other: '  later ' }, { answer: 'later', other: 'later' }],
  [{ choices: ['a', 'gone'], other: 'x' }, undefined],
  [{ choices: [], other: ' ' }, undefined],
])('the selection %j is sent as %j', (selection, fields) => {
  expect(askAnswerFields(selection, actions)).toEqual(fields);
});

test.each([
  [{ answer: 'beta' }, { choices: ['b'] }, ' Beta'],
  [{ answer: 'Neither' }, { choices: [] }, 'Neither'],
  [{ choices: ['alpha', 'gone', 'a'], other: 'x' }, undefined, 'Third, Alpha, x'],
  [{}, { choices: [] }, ''],
])('restores the answer %j', (answer, selection, text) => {
  const block = ask({ actions, ...answer });
  // Where no selection is listed, the stored choices must come back unchanged, even "gone", whose
  // missing label is left out of the text.
  expect(askAnswerSelection(block)).toEqual(selection ?? answer);
  expect(askAnswerText(block)).toBe(text);
});

test.each([
  [choiceAnswerPrompt(actions.slice(0, 2), 'and more'), '<Alpha>\n<Beta>\nand more'],
  ['Selected choice a: Alpha Selected choice b: Beta', '<Alpha> <Beta>'],
  ['So: Selected choice a', 'So: <none>'],
  ['Selected choice a:\n  Alpha', '<Alpha>'],
  ['Selected choice a: \nSelected choice b: Beta', '<none> \n<Beta>'],
  ['Selected choices: none', 'Selected choices: none'],
])('makes the prompt %j readable', (prompt, text) => {
  // A label ends at the next marker, so a choice with nothing after its colon is shown without a
  // label instead of taking over the following choice.
  expect(presentChoicePrompt(prompt, (label = 'none') => `<${label}>`)).toBe(text);
});
