/*
 * Checks how streamed text and tool calls turn into the blocks of a live message, what the thread
 * shows of that message while it is unfinished, and how tool steps are annotated and counted.
 * Small builders create the inputs and the expected blocks, and a table folds each list of inputs
 * through the reducer, starting without blocks. The last test works on a whole thread: it applies
 * events one after another and passes each displayed thread into the next call, because the order
 * on screen depends on what was shown before.
 */
import type { MessageBlock, ProductEvent, ThreadMessage } from '@wemblix/schema/thread';
import { aMessage, anEvent, aThread } from '../testing';
import { applyMobileThreadEvent } from './applyThreadEvent';
import {
  type LiveInput,
  liveActivityLine,
  liveMessageComposing,
  reduceLiveMessageBlocks,
  withRepliesInPlace,
} from './liveMessages';
import { withLiveStreamingProgress } from './responseStreaming';
import {
  noteLastToolStep,
  type ToolCallStreak,
  trackToolCallStreak,
  withoutLastToolStepNotes,
} from './toolSteps';

/**
 * Text that is added to what is already there. `own` adds flags such as `reset` or `activity` to
 * the payload.
 */
const delta = (text: string, own = {}): LiveInput => ({
  type: 'progress',
  payload: { delta: text, ...own },
});
/**
 * The whole text so far, without a delta. The reducer cuts off as many characters as the finished
 * text has, so only the rest stays in progress.
 */
const full = (text: string, own = {}): LiveInput => ({
  type: 'progress',
  payload: { text, ...own },
});
const tool = (name: string): LiveInput => ({ type: 'tool', name });
const said = (text: string): MessageBlock => ({ kind: 'text', text });
const writing = (text: string, own = {}): MessageBlock => ({ kind: 'progress', text, ...own });
const steps = (...labels: [string, number?][]): MessageBlock => ({
  kind: 'steps',
  steps: labels.map(([label, count = 1]) => ({ label, count })),
});

// Each row has a name, the inputs in order and the blocks left after the last one. In the fourth
// row, "One." and its step are finished when the full text "One.Three" arrives: its first four
// characters are dropped, and "Three" replaces "Tw". In the fifth, the tool waits behind
// "Thinking", and "Done." then releases it without leaving any text.
test.each<[string, LiveInput[], MessageBlock[]]>([
  [
    'a tool call is held back until the end of the sentence',
    [delta('Let me'), tool('web_search'), delta(' look')],
    [writing('Let me look', { pendingToolNames: ['web_search'] })],
  ],
  [
    'and is then inserted after it',
    [delta('Let me'), tool('web_search'), tool('read_file'), delta(' “look.” '), delta('Now')],
    [said('Let me “look.” '), steps(['Web search'], ['Read file']), writing('Now')],
  ],
  [
    'consecutive calls of one tool are counted',
    [tool('web_search'), tool('web_search'), tool('read_file'), tool('web_search')],
    [steps(['Web search', 2], ['Read file'], ['Web search'])],
  ],
  [
    'a full text replaces only the unfinished part',
    [delta('One.'), tool('a'), delta('Tw'), full('One.Three')],
    [said('One.'), steps(['A']), writing('Three')],
  ],
  [
    'activity never becomes reply text',
    [full('Thinking', { activity: true }), tool('a'), full('Done.', { activity: true })],
    [steps(['A'])],
  ],
  [
    'a reset keeps the steps',
    [delta('One.'), tool('a'), delta('Two'), tool('b'), delta('New', { reset: true })],
    [steps(['A'], ['B']), writing('New')],
  ],
])('%s', (_, inputs, blocks) => {
  // The strict comparison also fails on keys that are set to undefined, so the reducer has to
  // leave out `activity` and `pendingToolNames` when they don't apply.
  expect(inputs.reduce(reduceLiveMessageBlocks, [])).toStrictEqual(blocks);
});

/**
 * The `progress:` prefix of the id is what marks a message as live for the activity line and for
 * the ordering of replies.
 */
const live = (id: string, ...blocks: MessageBlock[]): ThreadMessage =>
  aMessage({ id: `progress:${id}`, role: 'bot', blocks });

test('the live message shows whether the bot is writing, and its activity', () => {
  const thinking = writing(' Thinking ', { activity: true });
  const pending = writing('Let me', { pendingToolNames: ['a'] });
  // Only the first case counts as writing. The others end in blank text, an activity, text with a
  // tool call waiting behind it, and finished text without a progress block.
  const composing = [[writing('Hello')], [writing(' ')], [thinking], [pending], [said('Hello')]];
  expect(composing.map(liveMessageComposing)).toEqual([true, false, false, false, false]);
  // The ordinary message at the end is passed over, and the spaces around the activity are
  // trimmed.
  expect(liveActivityLine([live('1', thinking), aMessage()])).toBe('Thinking');
  // Only the last live message is asked, so the activity of an earlier one doesn't show through.
  expect(liveActivityLine([live('1', thinking), live('2', said('Hi'))])).toBeUndefined();
});

test('without streaming, a reply is hidden until it is complete', () => {
  const thinking = writing('Thinking', { activity: true });
  const working = live('1', said('One.'), steps(['A']), thinking);
  const thread = aThread({ messages: [aMessage(), working, live('2', writing('Hello'))] });
  const shown = withLiveStreamingProgress(thread, false);
  // The first live message loses its text but keeps its steps and activity. The second had nothing
  // but text, so it disappears as a whole.
  expect(shown.messages).toEqual([aMessage(), { ...working, blocks: [steps(['A']), thinking] }]);
  // With nothing to remove, the same object must come back, not an equal copy.
  expect(withLiveStreamingProgress(shown, false)).toBe(shown);
  expect(withLiveStreamingProgress(thread, true)).toBe(thread);
});

test('a note is added to the last call only', () => {
  // The last of the three calls is split off to carry the note, which leaves a step with a count
  // of 2 and one with a count of 1. The text after the steps doesn't prevent this.
  const noted = noteLastToolStep([steps(['A', 3]), said('.')], 'slow');
  const twice = noteLastToolStep(noted, 'very');
  const last = { label: 'A', count: 1 };
  const stepsOf = (...notes: object[]) => [
    { kind: 'steps', steps: [{ label: 'A', count: 2 }, ...notes] },
    said('.'),
  ];
  // The second note joins the first after a blank line, and no further call is split off.
  expect(twice).toEqual(stepsOf({ ...last, note: 'slow\n\nvery' }));
  // Removing the note deletes its key but doesn't merge the split step back into a count of 3.
  expect(withoutLastToolStepNotes(twice, 1)).toStrictEqual(stepsOf(last));
});

test('a streak also counts tool calls that differ only in digits', () => {
  // The second call changes only a digit, so just `shapeCount` grows. The third repeats the second
  // exactly and raises both counts. The last passes a number instead of a string, which starts a
  // new streak.
  const calls = [{ page: '1' }, { page: '2' }, { page: '2' }, { page: 2 }];
  let streak: ToolCallStreak | undefined;
  const counted = calls.map((args) => {
    streak = trackToolCallStreak(streak, 'read', args);
    return [streak.count, streak.shapeCount];
  });
  expect(counted).toEqual([
    [1, 1],
    [1, 2],
    [2, 3],
    [1, 1],
  ]);
});

test('replies keep their places while several bots write at once', () => {
  // `thread` holds the messages as the events leave them, and `shown` holds them as displayed.
  // They have to be kept apart, since the places in `shown` decide the next order.
  let thread = aThread({ messages: [] });
  let shown = thread;
  const idsOf = (next: typeof thread) => {
    thread = next;
    shown = withRepliesInPlace(thread, shown);
    return shown.messages.map(({ id }) => id);
  };
  const shownAfter = (type: ProductEvent['type'], runId?: string, payload = {}) =>
    idsOf(applyMobileThreadEvent(thread, anEvent({ type, runId, payload })));
  const writes = (runId: string) => shownAfter('thread.progress', runId, { delta: 'So ' });
  const posts = (messageId: string, role: string, runId?: string) =>
    shownAfter('thread.message.created', runId, { messageId, role, blocks: [said('Hi')] });

  writes('a');
  const both = ['progress:a', 'progress:b'];
  // The second write of "a" moves its reply behind "b" in `thread`, yet the displayed order stays
  // as it was.
  expect([writes('b'), writes('a'), writes('b')]).toEqual([both, both, both]);
  // The server may list them in another order.
  expect(idsOf({ ...thread, messages: [...thread.messages].reverse() })).toEqual(both);
  // The posted message replaces the live message of its run. Finished messages come before those
  // being written, so the question also lands above the reply of "b".
  expect(posts('done', 'bot', 'a')).toEqual(['done', 'progress:b']);
  expect(posts('question', 'user')).toEqual(['done', 'question', 'progress:b']);
});
