/*
 * Checks what the details sheet takes from an error text, with a fixed current time so that the
 * reset dates stay in the future.
 */
import { parseRunDiagnostic, runErrorWhatHappened } from './runDiagnostic';

const now = Date.parse('2026-03-10T12:00:00Z');
const parse = (details: string) => parseRunDiagnostic(details, 'en-US', now);
const report = (error: object) => JSON.stringify({ error });

test.each<[string, string, object]>([
  [
    'a status before a report',
    `429: ${report({ message: 'Your "daily" limit resets 2026-03-11T00:00:00Z.' })}`,
    { status: '429', message: 'Your daily limit resets 2026-03-11T00:00:00Z.', limit: 'daily' },
  ],
  ['plain words', 'Out of weekly credit', { message: 'Out of weekly credit', limit: 'weekly' }],
  [
    'fields of the report',
    report({ message: 'Stop', code: 402, metadata: { limit: 'Monthly', reset: '2026-04-01' } }),
    { status: '402', message: 'Stop', limit: 'monthly' },
  ],
  ['an empty error', '{"error":{},"message":"No","status":503}', { status: '503', message: 'No' }],
  ['no HTTP status', '700: nothing known', { message: 'nothing known' }],
])('reads %s', (_, details, known) => {
  // The localized date depends on the device's time zone, so only its presence is checked.
  const { resets, ...diagnostic } = parse(details);
  // Status and limit are expected to be undefined unless the row names them. The prefix 700 is cut
  // from the message although it is no HTTP status.
  expect(diagnostic).toEqual({ status: undefined, limit: undefined, ...known });
  expect(Boolean(resets)).toBe(details.includes('reset'));
});

// In order: a past date, a day that doesn't exist, a month with one digit, and no date.
test.each(['2026-03-09', '2027-02-30', '2026-3-11', 'soon'])('ignores the reset date %s', (reset) =>
  expect(parse(report({ message: '', reset })).resets).toBeUndefined(),
);

test('describes a limit by its kind and period', () => {
  const t = (text: string) => text;
  expect(runErrorWhatHappened(t, { kind: 'key', period: 'weekly' })).toMatch(/key's weekly limit/);
  expect(runErrorWhatHappened(t, { kind: 'spending' })).toMatch(/provider's usage limit/);
  expect(runErrorWhatHappened(t, {})).toMatch(/Technical details/);
});
