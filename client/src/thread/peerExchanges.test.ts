/*
 * Checks how messages exchanged between bots are folded, summarized, listed as conversations and
 * loaded page by page. Most tests share one thread, built once below, in which a bot does work for
 * a peer and later asks that peer a question. The same messages are then viewed with different
 * options, so a change to one of them affects several expectations.
 */
import type { MessageBlock, ThreadMessage } from '@wemblix/schema/thread';
import { aMessage } from '../testing';
import {
  expandPeerReplies,
  type FoldOptions,
  foldPeerReplies,
  jumpTargetId,
  peerExchangeLines,
  splitPeerLabel,
} from './peerExchanges';
import { loadPeerHistory, peerConversations } from './peerHistory';

/**
 * Shared by all messages, so the order in which they are created sets both `seq` and `createdAt`.
 * The seconds start at 11 and stay valid up to 49 messages.
 */
let seq = 0;
const said = (own: Partial<ThreadMessage>, ...blocks: MessageBlock[]) => {
  seq += 1;
  return aMessage({ seq, role: 'bot', blocks, createdAt: `2026-03-02T09:00:${10 + seq}Z`, ...own });
};
const text = (words: string): MessageBlock => ({ kind: 'text', text: words });
/**
 * `intent` is left out entirely when it isn't given, as spreading undefined adds no key.
 */
const sent = (words: string, intent?: 'result' | 'request', to = 'otto'): MessageBlock => ({
  kind: 'bot_message_sent',
  toBotId: to,
  toBotName: to,
  text: words,
  ...(intent && { intent }),
});
const received = (words: string, intent?: 'result' | 'request', from = 'otto'): MessageBlock => ({
  kind: 'bot_message_received',
  fromBotId: from,
  fromBotName: from,
  text: words,
  ...(intent && { intent }),
});
const ask: MessageBlock = { kind: 'ask', text: 'May I?' };

// Otto requests work, which is done and answered. Then the bot asks Otto, who answers.
const request = said({ id: 'request', runId: 'work' }, received('Count them', 'request'));
const steps = said({ id: 'steps', runId: 'work' }, { kind: 'steps', steps: [] });
const thought = said({ id: 'thought', runId: 'work' }, text('I count.'));
const thumb = said({ id: 'thumb', role: 'user', replyToMessageId: 'thought' }, text('👍'));
const question = said({ id: 'question', runId: 'work' }, ask);
/**
 * The two text blocks, joined by a line break, equal the text of `result`. That is how this answer
 * is recognized as the one that was sent.
 */
const answer = said({ id: 'answer', runId: 'work' }, text('There'), text('are four.'));
const result = said({ id: 'result', runId: 'work' }, sent('There\nare four.', 'result'));
/**
 * Has the same text once more, but only one message was sent, so this one counts as a reply that
 * never reached the peer.
 */
const repeated = said({ id: 'repeated', runId: 'work' }, text('There\nare four.'));
const hello = said({ id: 'hello', role: 'user' }, text('Hello'));
const asked = said({ id: 'asked', runId: 'mine' }, sent('And you?', 'request'));
/**
 * Belongs to another run than the question, and is tied to it only by `replyToMessageId`.
 */
const reply = said(
  { id: 'reply', runId: 'told', replyToMessageId: 'asked' },
  received('Five', 'result'),
);
const told = said({ id: 'told', runId: 'told' }, text('Otto has five.'));
const thread = [
  ...[request, steps, thought, thumb, question, answer, result, repeated],
  ...[hello, asked, reply, told],
];
const idsOf = (messages: ThreadMessage[]) => messages.map(({ id }) => id).join(' ');

// Each row lists the ids that stay visible, in order. `thumb` is written by the user and
// `question` asks for permission, so both survive even when the run around them is hidden. In the
// last row, `asked` stays because its run, "mine", isn't in the background.
test.each<[string, FoldOptions, string]>([
  [
    'work for a peer is folded behind its request, and an answer merged into its question',
    { includePeerReceipts: true },
    'request question result hello asked told',
  ],
  [
    'without receipts, messages between bots are hidden, but not the work',
    {},
    'thought thumb question answer repeated hello told',
  ],
  [
    'replies written for a peer can be hidden, too',
    { includeDelegatedReplyText: false },
    'thumb question hello told',
  ],
  [
    'background work is visible only if it needs the user',
    { includePeerReceipts: true, backgroundRunIds: ['work', 'told'] },
    'thumb question hello asked',
  ],
])('%s', (_, options, expected) => {
  expect(idsOf(foldPeerReplies(thread, options).messages)).toBe(expected);
});

test('folded messages can be expanded, and jumps find them', () => {
  const fold = foldPeerReplies(thread, { includePeerReceipts: true });
  // The folded messages return directly after their request, though `steps`, which is empty,
  // doesn't. "hello" has nothing folded behind it, so naming it changes nothing.
  expect(idsOf(expandPeerReplies(fold, new Set(['request', 'hello'])))).toBe(
    'request thought thumb answer repeated question result hello asked told',
  );
  // With nothing expanded, the same list is returned, not a copy.
  expect(expandPeerReplies(fold, new Set())).toBe(fold.messages);
  expect(fold.markerOf.get('thumb')).toBe('request');
  // `reply` was merged into its question, so a jump to it lands there. A visible message is its
  // own target.
  expect([jumpTargetId(fold, 'reply'), jumpTargetId(fold, 'told')]).toEqual(['asked', 'told']);
  expect(foldPeerReplies([hello]).messages).toEqual([hello]);
});

test('a receipt without a bot still gets a line', () => {
  // The cast is needed because the block lacks the id and name of the other bot.
  const nameless = { kind: 'bot_message_sent', text: 'Hello' } as MessageBlock;
  const { lines } = peerExchangeLines({
    messages: [said({ id: 'odd' }, nameless)],
    folded: new Map(),
  });
  expect(lines.get('odd')).toMatchObject({ count: 1 });
});

test('consecutive receipts are one line, which also counts replies that were never sent', () => {
  const other = said({ id: 'other' }, sent('Hi', undefined, 'nova'));
  const fold = foldPeerReplies([request, thought, answer, result, repeated, other, hello, asked], {
    includePeerReceipts: true,
  });
  const { lines, lineOf } = peerExchangeLines(fold);
  const line = { peerBotId: 'otto', peerBotName: 'otto', direction: 'received' };
  expect([...lines]).toEqual([
    // One of the two equal answers was sent.
    ['request', { ...line, count: 4, sentCount: 1, receivedCount: 1 }],
    ['other', expect.objectContaining({ peerBotId: 'nova', count: 1 })],
    ['asked', expect.objectContaining({ direction: 'sent', count: 1 })],
  ]);
  // Receipts that were joined to a line point to the message that the line starts at.
  expect(lineOf.get('result')).toBe('request');
});

test('a conversation between bots includes replies that were never sent', () => {
  const nova = said({ id: 'nova' }, received('Hi', 'request', 'nova'));
  // The conversation with the latest message comes first, and `nova` was created last.
  const [latest, otto] = peerConversations([...thread, nova]);
  expect(latest).toMatchObject({ peerBotId: 'nova', lastText: 'Hi', lastAt: nova.createdAt });
  // The sent answer appears once, although both `answer` and `result` contain it. The second copy
  // is `repeated`. The user's reaction and the question to the user aren't part of the
  // conversation.
  expect(otto?.messages.map((message) => [message.direction, message.text])).toEqual([
    ['received', 'Count them'],
    ['sent', 'I count.'],
    ['sent', 'There\nare four.'],
    ['sent', 'There\nare four.'],
    ['sent', 'And you?'],
    ['received', 'Five'],
  ]);
});

// The second row shows that the last occurrence of the name is used. Without a match, the whole
// label ends up in `after`.
test.each([
  ['4 messages with Ada', 'Ada', ['4 messages with ', 'Ada', '']],
  ['Ada: 4 from Ada.', 'Ada', ['Ada: 4 from ', 'Ada', '.']],
  ['4 messages', 'Ada', ['', '', '4 messages']],
  ['4 messages', undefined, ['', '', '4 messages']],
])('the label "%s" is split at %s', (label, name, [before, found, after]) => {
  expect(splitPeerLabel(label, name)).toEqual({ before, name: found, after });
});

describe('loadPeerHistory', () => {
  // The time limits are tested on a simulated clock, so no test really waits.
  beforeEach(() => jest.useFakeTimers());
  afterEach(() => jest.useRealTimers());
  const pageAfter = (ms: number, olderCursor: number | null) =>
    new Promise<{ messages: ThreadMessage[]; olderCursor: number | null }>((resolve) =>
      setTimeout(
        () => resolve({ messages: [aMessage({ seq: olderCursor ?? 0 })], olderCursor }),
        ms,
      ),
    );

  test('joins the pages, oldest first', async () => {
    // The first call has no cursor and yields page 2, followed by 1 and 0, where the null cursor
    // ends the loading. Pages arrive newest first and have to be turned around.
    const loadPage = (cursor?: number) => pageAfter(10, cursor === 1 ? null : (cursor ?? 3) - 1);
    const loading = loadPeerHistory({ loadPage });
    // Three pages of 10 ms each, loaded one after another.
    await jest.advanceTimersByTimeAsync(30);
    expect((await loading).map((message) => message.seq)).toEqual([0, 1, 2]);
    // A timeout that was still pending here would outlive the finished load.
    expect(jest.getTimerCount()).toBe(0);
  });

  // The first delay is too long for a single page. The second is short enough for each page, but
  // the cursor never becomes null, so the limit for the whole load ends it.
  test.each([
    ['Peer history page timed out.', 15_001],
    ['Peer history timed out.', 14_000],
  ])('rejects without a partial result: %s', async (message, ms) => {
    const loading = loadPeerHistory({ loadPage: () => pageAfter(ms, 1) });
    // The expectation is attached before the clock advances. Otherwise the promise would reject
    // while nothing handles it.
    const failing = expect(loading).rejects.toThrow(message);
    await jest.advanceTimersByTimeAsync(60_000);
    await failing;
  });
});
