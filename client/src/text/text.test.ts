/*
 * Tests the small text helpers, mainly at their limits: split surrogate pairs, rounding between
 * units, missing sources of randomness and invisible characters. Expected texts are in English,
 * and times are fixed, so the results don't depend on the current date.
 */
import { t } from '@wemblix/i18n';

import { newClientId } from './clientId';
import { shortenedTextLength, textBoundary, truncatePlainText } from './cutText';
import { formatDollars } from './dollars';
import { fileSizeParts, formatFileSize } from './fileSize';
import { formatLocalDate } from './localDates';
import { revealOrderControls } from './orderControls';
import { formatActivityRelativeTime } from './relativeTime';
import { scriptJson } from './scriptJson';
import { limitStackedMarks } from './stackedMarks';
import { textDirection } from './textDirection';

test('never splits a surrogate pair', () => {
  expect(truncatePlainText('123456789😀', 10)).toBe('123456789');
  expect(truncatePlainText('123456789😀', 11)).toBe('123456789😀');
  // The emoji takes up indexes 1 and 2, so a cut at 2 would split it and moves back to 1.
  expect([0, 1, 2, 3].map((index) => textBoundary('a😀b', index))).toEqual([0, 1, 1, 3]);
  // Half of "😀b" falls inside the emoji and would leave nothing, so the length becomes 2, which
  // keeps the emoji whole.
  expect(['', 'a', 'ab', '😀b', '😀😀'].map(shortenedTextLength)).toEqual([0, 0, 1, 2, 2]);
});

test.each([
  [0, '0 B'],
  [1023, '1023 B'],
  [1024, '1 KB'],
  [1536, '1.5 KB'],
  [1024 ** 2 - 1, '1 MB'],
  [1024 ** 4 * 2048, '2048 TB'],
  [-1, ''],
  [Number.POSITIVE_INFINITY, ''],
  [Number.NaN, ''],
])('%d bytes are formatted as %j', (bytes, label) => {
  expect(formatFileSize(bytes)).toBe(label);
});

test('formats a file size for a locale', () => {
  expect(fileSizeParts(1536, 'de')).toEqual({ amount: '1,5', unit: 'KB' });
});

test('follows a change of the time zone', () => {
  const format = { weekday: 'long', hour: 'numeric', hourCycle: 'h23' } as const;
  const timeAt = (hoursAhead: number) => {
    // `getTimezoneOffset` is negative east of UTC: one hour ahead is -60.
    const offset = jest
      .spyOn(Date.prototype, 'getTimezoneOffset')
      .mockReturnValue(-60 * hoursAhead);
    const text = formatLocalDate(new Date('2026-03-12T20:00:00Z'), 'en-US', format);
    offset.mockRestore();
    return text;
  };
  expect(timeAt(1)).toBe('Thursday, 21');
  // The same locale and options reuse the cached format of the call before, so this fails if the
  // format keeps the old offset. 20:00 UTC plus 9 hours is 5:00 on Friday.
  expect(timeAt(9)).toBe('Friday, 05');
});

test('creates valid UUIDs with any source of randomness', () => {
  // The first method throws, so the id must come from the second, which sets all bits.
  const failing = {
    randomUUID: () => {
      throw new Error('unavailable');
    },
    getRandomValues: <T>(bytes: T) => (bytes as Uint8Array).fill(255) as T,
  };
  // The 4 and the b are the version and variant bits, which replace random ones.
  expect(newClientId(failing)).toBe('ffffffff-ffff-4fff-bfff-ffffffffffff');
  const uuid = /^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/;
  // An empty source leaves only `Math.random`.
  expect(newClientId({})).toMatch(uuid);
  expect(newClientId()).toMatch(uuid);
});

// The second row lies in the future. One second less than a day is still 23 hours.
test.each([
  [59, 'just now'],
  [-3600, 'just now'],
  [60, '1m ago'],
  [86_399, '23h ago'],
  [6 * 86_400, '6d ago'],
  [7 * 86_400, 'Mar 3'],
])('%d seconds ago is formatted as %j', (seconds, label) => {
  const now = Date.parse('2026-03-10T12:00:00Z');
  const time = new Date(now - seconds * 1000).toISOString();
  expect(formatActivityRelativeTime(time, { now, t })).toBe(label);
});

test('formats amounts below one cent', () => {
  expect([0, 0.004, 0.01, 1234.5].map((sum) => formatDollars(sum))).toEqual([
    '$0.00',
    '<$0.01',
    '$0.01',
    '$1,234.50',
  ]);
});

test('a text has the direction of its first letter', () => {
  // Digits don't count as letters, and a text without letters is "ltr". The last text starts with
  // a right-to-left letter made of two code units.
  expect(['1. שלום hi', 'hi שלום', '123', '𞤀a'].map(textDirection)).toEqual([
    'rtl',
    'ltr',
    'ltr',
    'rtl',
  ]);
});

// The right-to-left mark U+200F at the end is not replaced.
test('reveals characters that change the order of a text', () =>
  expect(revealOrderControls('rm \u202Etxt.a\u2069 \u05D0\u200F')).toBe(
    'rm [U+202E]txt.a[U+2069] \u05D0\u200F',
  ));

// The mark on "b" must survive, since the count starts again at each letter.
test.each(['\u0301', '\u{1F3FB}', '\u0E33'])('keeps at most 16 of %j on a letter', (mark) =>
  expect(limitStackedMarks(`a${mark.repeat(50_000)} b${mark}`)).toBe(
    `a${mark.repeat(16)} b${mark}`,
  ),
);

test('JSON can’t end its script element', () => {
  const value = { text: '</script>\u2028\u2029<!--' };
  expect(scriptJson(value)).not.toMatch(/[<\u2028\u2029]/);
  // The escapes must not change the value that is read back.
  expect(JSON.parse(scriptJson(value))).toEqual(value);
});
