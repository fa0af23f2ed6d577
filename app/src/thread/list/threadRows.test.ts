/*
 * Tests how rows are derived from a snapshot, and how their React keys survive from one update to
 * the next. Most tests build a snapshot with the factories, pass it through `rowsOf` and compare
 * one derived prop or the IDs of the remaining rows. The key test uses the row memory directly,
 * because its result depends on the order of the updates.
 */
import { aMessage, aRun, aThread } from '@wemblix/client/testing';
import { threadTranscript } from '@wemblix/client/thread';
import { t } from '@wemblix/i18n';
import type { AskBlock, ThreadSnapshot } from '@wemblix/schema/thread';

import { createRowMemory, liveRowKey, threadRows } from './threadRows';

test('a finished reply keeps the key of its streamed text, and the next reply gets a new key', () => {
  const remember = createRowMemory();
  // Each call is the next update of the same memory, so the order of the calls matters. All
  // messages share one run, which links a finished reply to `progress:run`.
  const keysOf = (...ids: string[]) =>
    remember(ids.map((id) => ({ message: aMessage({ id, runId: 'run' }) }))).map(liveRowKey);
  const [asked, first] = keysOf('asked', 'progress:run');
  expect(keysOf('asked', 'said')).toEqual([asked, first]);
  // The memory now holds `said` instead of `progress:run`, so the live message counts as new and
  // the counter gives it another key. `said` keeps the first key, as it was already known.
  const [, , second] = keysOf('asked', 'said', 'progress:run');
  expect(second).not.toBe(first);
  expect(keysOf('asked', 'said', 'said more')).toEqual([asked, first, second]);
});

/**
 * `more` is spread last, so a test can override any of these defaults.
 */
const rowsOf = (snapshot: ThreadSnapshot, more?: Partial<Parameters<typeof threadRows>[0]>) =>
  threadRows({
    snapshot,
    showingSaved: false,
    isWindow: false,
    waitingBotIds: [],
    transcript: threadTranscript(snapshot.messages, false),
    thread: { botId: 'bot-mira', botName: 'Mira', bots: [], columnWidth: 372 },
    userId: 'ada',
    blockedSenders: new Set(),
    t,
    ...more,
  });

test.each([
  // The question arrives before the run changes to "waiting_input".
  ['running', true],
  ['waiting_input', true],
  ['cancelled', false],
] as const)('sets `isAwaited` for a question whose run is %s', (status, expected) => {
  // The saved copy isn't shown here, so the result depends only on whether the run with this ID is
  // active.
  const asking = aMessage({ runId: 'run', blocks: [{ kind: 'ask', text: 'Who is it for?' }] });
  const snapshot = aThread({ run: aRun({ id: 'run', status }), messages: [asking] });
  expect(rowsOf(snapshot)[0]?.isAwaited).toBe(expected);
});

test('a saved copy offers answers only to the last question of a waiting bot, and never to secrets', () => {
  // The run ID is also the message ID, so the expected result names the run.
  const asking = (botId: string, runId: string, ask: Partial<AskBlock> = {}) =>
    aMessage({ id: runId, botId, runId, blocks: [{ kind: 'ask', text: 'Which?', ...ask }] });
  // Only the third question passes every check. Mira waits, but her last question belongs to
  // `waiting`, which rules out `stopped`. Otto isn't among the waiting bots. Juno is, but asks for
  // a secret.
  const messages = [
    asking('mira', 'stopped'),
    asking('otto', 'idle'),
    asking('mira', 'waiting'),
    asking('juno', 'secret', { input: 'secret' }),
  ];
  const saved = { showingSaved: true, waitingBotIds: ['mira', 'juno'] };
  const expected = rowsOf(aThread({ messages }), saved).filter(({ canAnswer }) => canAnswer);
  expect(expected.map(({ message, canAnswer }) => [message.id, canAnswer])).toEqual([
    ['waiting', 'unconfirmed'],
  ]);
});

test('a call has no row while it rings, nor around a jump target if nobody has answered', () => {
  // The status doubles as the message ID. A ringing call is hidden in both cases; declined and
  // missed calls are unanswered, which hides them only in a window.
  const messages = (['ringing', 'declined', 'missed', 'answered'] as const).map((status) => {
    const call = { callId: status, reason: 'News', opening: 'Hello', expiresAt: '' };
    return aMessage({ id: status, blocks: [{ kind: 'call_request', ...call, status }] });
  });
  const idsOf = (isWindow: boolean) =>
    rowsOf(aThread({ messages }), { isWindow }).map(({ message }) => message.id);
  expect(idsOf(false)).toEqual(['declined', 'missed', 'answered']);
  expect(idsOf(true)).toEqual(['answered']);
});

test('the unread marker skips what was said in a call', () => {
  const callId = 'call';
  // `heard` has no `callId`, but shares its run with `asked`, which was said in the call. It
  // therefore counts as spoken.
  const messages = [
    aMessage({ id: 'asked', seq: 2, role: 'user', callId, runId: 'run' }),
    aMessage({ id: 'heard', seq: 3, role: 'bot', runId: 'run' }),
    aMessage({
      id: 'ended',
      seq: 4,
      role: 'bot',
      callId,
      blocks: [{ kind: 'voice_call', callId, title: '', farewell: '' }],
    }),
    aMessage({ id: 'written', seq: 5, role: 'bot' }),
  ];
  // With a `readSeq` of 1, all four messages are newer than the last one read. The first three
  // yield no marker; adding the fourth puts it on `written`.
  const marked = (count: number) =>
    rowsOf(aThread({ messages: messages.slice(0, count) }), { readSeq: 1 }).find(
      ({ unreadDivider }) => unreadDivider,
    )?.message.id;
  expect([marked(3), marked(4)]).toEqual([undefined, 'written']);
});

test('a reply shows the author of the original message', () => {
  const fromChatApp = {
    kind: 'channel_message',
    provider: 'telegram',
    channelId: 'family',
    fromAddress: '4711',
    fromLabel: 'Noor',
    text: 'Who brings cake?',
  } as const;
  // Each message replies to the one before it. The sender label of the chat app wins over "You",
  // which is used for `ada` because that message has no such block.
  const messages = [
    aMessage({ id: 'noor', role: 'user', blocks: [fromChatApp] }),
    aMessage({ id: 'ada', role: 'user', replyToMessageId: 'noor' }),
    aMessage({ id: 'mira', role: 'bot', replyToMessageId: 'ada' }),
    aMessage({ id: 'ada again', role: 'user', replyToMessageId: 'mira' }),
  ];
  const authors = rowsOf(aThread({ messages })).map(({ replyAuthor }) => replyAuthor);
  expect(authors).toEqual([undefined, 'Noor', 'You', 'Mira']);
});
