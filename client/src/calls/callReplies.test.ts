/*
 * Checks what a bot says next in a call, given the thread, the state of its run and the id of what
 * was spoken last. The table covers a user turn followed by different messages; the last test
 * covers a different run that blocks the turn at the computer.
 */
import type { RunStatus } from '@wemblix/schema/shared';
import type { AskBlock, MessageBlock, ThreadMessage } from '@wemblix/schema/thread';
import { aMessage, aRun, aThread } from '../testing';
import { nextCallWords } from './callReplies';

/**
 * Shared by all tests, so that ids stay unique and messages are numbered in the order of their
 * creation.
 */
let seq = 0;
const message = (own: Partial<ThreadMessage>, ...blocks: MessageBlock[]) => {
  seq += 1;
  return aMessage({ id: `m${seq}`, seq, runId: 'run', blocks, ...own });
};
const text = (words: string): MessageBlock => ({ kind: 'text', text: words });
const turn = message({ role: 'user', callId: 'call' }, text('Book a flight'));
const says = (words: string, own: Partial<ThreadMessage> = {}) =>
  message({ role: 'bot', ...own }, text(words));
const asks = (ask: Partial<AskBlock>) =>
  message({ role: 'bot' }, { kind: 'ask', text: 'Which one?', ...ask });

/**
 * The approval id makes this ask an approval, so a fixed question is spoken instead of the block's
 * own text and labels.
 */
const APPROVAL = {
  approvalEffectId: 'e',
  actions: ['allow', 'deny'].map((id) => ({ id, label: id })),
};
const FLIGHTS = { actions: ['Tuesday', 'Friday'].map((label) => ({ id: label, label })) };
const NEEDS_USER = 'I need you for this. Please open our chat.';
/**
 * Its id is passed as the last spoken text in each case, even where the thread lacks this message.
 */
const heard = says('I look for flights.');

test.each<[what: string, status: RunStatus, after: ThreadMessage[], words: string | undefined]>([
  ['a reply', 'completed', [says('It is booked.')], 'It is booked.'],
  ['an unfinished reply', 'running', [says('It is')], undefined],
  ['a reply that was spoken before', 'completed', [heard], undefined],
  [
    'a question',
    'waiting_input',
    [heard, says('Two fit.'), asks(FLIGHTS)],
    'Two fit.\nWhich one?\nTuesday\nFriday',
  ],
  [
    'an approval request',
    'waiting_input',
    [asks(APPROVAL)],
    'I need your OK for this. Should I go ahead?',
  ],
  ['a question for a secret', 'waiting_input', [asks({ input: 'secret' })], NEEDS_USER],
  ['a computer that needs the user', 'waiting_takeover', [heard], NEEDS_USER],
  [
    'the result after a card was answered on screen',
    'completed',
    [says('Old.', { callId: 'call' }), asks({ status: 'answered' }), says('It is booked.')],
    'It is booked.',
  ],
  ['a reply of another run', 'completed', [says('Hello!', { runId: 'other' })], undefined],
])('what the bot says in a call: %s (%s)', (_what, status, after, words) => {
  const run = aRun({ id: 'run', status });
  const thread = aThread({ messages: [turn, ...after], run: status === 'completed' ? null : run });
  const next = nextCallWords(thread, 'call', heard.id);
  expect(next?.text).toBe(words);
  // Passing back the id of the returned words must yield nothing, or the bot would repeat itself.
  expect(nextCallWords(thread, 'call', next?.id ?? heard.id)).toBeUndefined();
});

test('while the computer needs the user, the bot says so after each turn', () => {
  // The turn's own run has no reply and isn't active, so it counts as not begun and the other
  // run's wait applies to it.
  const waiting = aRun({ id: 'other', status: 'waiting_takeover' });
  const thread = aThread({ messages: [turn], run: waiting, activeRuns: [waiting] });
  const next = nextCallWords(thread, 'call', heard.id);
  expect(next).toMatchObject({ text: NEEDS_USER, runId: 'run' });
  // The id of the spoken words is built from the turn, so a new turn lets the same sentence be
  // said again.
  const more = message({ role: 'user', callId: 'call', runId: 'run-2' }, text('OK'));
  const later = { ...thread, messages: [turn, more] };
  expect(nextCallWords(later, 'call', next?.id)).toMatchObject({ text: NEEDS_USER });
});
