/*
 * Checks where a thread shows times and the "New messages" divider, how those times are worded,
 * and that state which hasn't really changed is kept. The expected texts depend on a fixed current
 * time and on local calendar days.
 */
import { aMessage } from '../testing';
import { formatMessageTime, formatTimeSeparator, timeSeparatorIds } from './messageTimes';
import {
  reconcileThreadScrollState,
  settleReadBoundary,
  unreadDividerMessageId,
} from './readBoundary';

/**
 * Takes local time, with month 2 being March, because separators compare local calendar days.
 */
const at = (day: number, hour: number, minute = 0, second = 0) =>
  new Date(2026, 2, day, hour, minute, second).toISOString();

test('the time is shown above the first message of a day, and after a pause', () => {
  // The third gap is exactly 15 minutes and counts as a pause, while 14:59 doesn't. The empty time
  // is skipped. Ten minutes across midnight are enough for a new day. No time is shown after the
  // unreadable one, nor for the last message, which is dated an hour before its predecessor.
  const times = [
    at(2, 10),
    at(2, 10, 14),
    at(2, 10, 28, 59),
    at(2, 10, 43, 59),
    '',
    at(2, 23, 55),
    at(3, 0, 5),
    'unreadable',
    at(4, 9),
    at(4, 8),
  ];
  const ids = timeSeparatorIds(times.map((createdAt, seq) => aMessage({ seq, createdAt })));
  expect([...ids]).toEqual([0, 3, 5, 6].map((seq) => `message-${seq}`));
});

test.each([
  ['2026-03-11', 'Today 9:05 AM'],
  ['2026-03-10', 'Yesterday 9:05 AM'],
  ['2026-03-05', 'Thursday 9:05 AM'],
  ['2026-03-04', 'Mar 4, 9:05 AM'],
  ['2026-03-12', 'Mar 12, 9:05 AM'],
  ['2025-12-31', 'Dec 31, 2025, 9:05 AM'],
  ['soon', ''],
])('on a Wednesday, %s is formatted as "%s"', (day, text) => {
  // Half past midnight shows that calendar days count, not hours: 9:05 AM on March 10 is less than
  // 24 hours ago and still "Yesterday".
  const now = new Date(2026, 2, 11, 0, 30);
  const labels = { today: 'Today', yesterday: 'Yesterday' };
  const shown = formatTimeSeparator(`${day}T09:05:00`, 'en-US', labels, now);
  // The formatter may put a special space before AM, so every kind of space is made a plain one.
  expect(shown.replace(/\s/g, ' ')).toBe(text);
});

test('an unsupported locale falls back to a plain time', () => {
  expect(formatMessageTime('2026-03-04T09:05:00', '?')).toBe('09:05');
  expect(formatMessageTime(undefined, 'en-US')).toBe('');
});

test.each([
  ['above the first unread message of a bot', 10, 11, 'message-12'],
  ['nowhere while that message is not loaded', 10, 15, undefined],
  ['nowhere without a read position', undefined, null, undefined],
  ['nowhere when everything is read', 12, null, undefined],
])('"New messages" is shown %s', (_, readSeq, olderCursor, id) => {
  const messages = [aMessage({ seq: 11 }), aMessage({ seq: 12, role: 'bot' })];
  expect(unreadDividerMessageId(messages, readSeq, olderCursor)).toBe(id);
});

test('a thread without read messages has no divider', () => {
  const messages = [aMessage({ seq: 11, role: 'bot' })];
  // Only the cursor differs between the two calls, and it decides whether a lone unread message
  // gets a divider.
  expect(unreadDividerMessageId(messages, 10, null)).toBeUndefined();
  expect(unreadDividerMessageId(messages, 10, 11)).toBe('message-11');
});

test('the first read boundary of a visit is kept', () => {
  const first = { visit: 4, seq: 10 };
  // The boundary of visit 3 gives way to the first one of visit 4. After that, neither a later
  // position of the same visit nor one from an older visit replaces it.
  expect(settleReadBoundary({ visit: 3, seq: 1 }, 4, first)).toBe(first);
  expect(settleReadBoundary(first, 4, { visit: 4, seq: 12 })).toBe(first);
  expect(settleReadBoundary(first, 4, { visit: 3, seq: 12 })).toBe(first);
});

test('an unchanged scroll state stays the same object', () => {
  const state = { detached: true, unread: false };
  // The copy has equal fields, so the old object is returned, and a comparison by identity sees no
  // change.
  expect(reconcileThreadScrollState(state, { ...state })).toBe(state);
  const unread = { ...state, unread: true };
  expect(reconcileThreadScrollState(state, unread)).toBe(unread);
});
