/*
 * Checks when routines run next, how local times are parsed and when a run counts as delayed. Most
 * expectations go through zonedDateTime on the way in and wallClock on the way out, so they read
 * as local time in the zone under test, and a fault in either helper can show up in the schedule
 * tests too.
 */
import {
  hasMixedOneShotSchedule,
  isOneShotRoutineCrons,
  nextCronDate,
  nextCronDateAcross,
  nextCronDateAcrossStrict,
  nextRoutineRunDate,
  nextRoutineRunDateAcross,
  resolveRoutineNextRunAt,
  routineScheduleDelayed,
  wallClock,
  zonedDateTime,
} from './nextRun';

const at = (text: string, zone?: string): Date => zonedDateTime(text, zone)!;

// March 29, 2024 is a Friday, so the weekday schedule moves on to Monday. An unknown zone counts
// as UTC.
test.each([
  ['0 9 * * *', '2024-01-01T09:00', undefined, '2024-01-02T09:00:00'],
  [' 30  8 * * 1-5 ', '2024-03-29T12:00', 'Europe/Berlin', '2024-04-01T08:30:00'],
  ['0 9 * * *', '2024-01-01T08:00', 'Mars/Base', '2024-01-01T09:00:00'],
])('next run of %s after %s in %s: %s', (cron, after, zone, next) => {
  expect(wallClock(nextCronDate(cron, at(after, zone), zone), zone)).toBe(next);
});

test('rejects invalid schedules, but ignores them in a list', () => {
  const after = at('2024-01-01');
  const failures = [
    ['@once', 'nextCronDate does not apply to one-shot routines'],
    ['0 9 * *', 'Cron expressions must contain five fields'],
    ['0 0 31 2 *', 'Cron expression has no future run: 0 0 31 2 *'],
  ] as const;
  for (const [cron, message] of failures) expect(() => nextCronDate(cron, after)).toThrow(message);

  const crons = ['@once', '0 9 * *', '0 9 * * *', '0 7 * * *'];
  expect(nextCronDateAcross(crons, after)).toEqual(at('2024-01-01T07:00'));
  expect(() => nextCronDateAcrossStrict(crons, after)).toThrow('five fields');
  expect(nextCronDateAcrossStrict(['@once'], after)).toBeUndefined();
  expect(resolveRoutineNextRunAt(' @once ', after, 'UTC', after)).toBe(after);
  expect(isOneShotRoutineCrons([' @once '])).toBe(true);
  expect(isOneShotRoutineCrons(crons)).toBe(false);
  expect(hasMixedOneShotSchedule(crons)).toBe(true);
});

// At 10:50, floor(50 / 45) + 1 = 2 steps from 10:00 give 11:30. At exactly 10:45 the result is the
// same, since a run must be later than now. Intervals that divide the hour evenly ignore the
// anchor.
test.each([
  ['*/45 * * * *', '2024-03-01T10:00', '2024-03-01T10:50', '2024-03-01T11:30:00'],
  ['*/45 * * * *', '2024-03-01T10:00', '2024-03-01T10:45', '2024-03-01T11:30:00'],
  ['*/45 * * * *', '2024-03-01T10:00', '2024-03-01T09:00', '2024-03-01T10:45:00'],
  ['0 */5 * * *', '2024-03-01T03:00', '2024-03-01T12:00', '2024-03-01T13:00:00'],
  ['0 0 */2 * *', '2024-03-01T09:30', '2024-03-10T10:00', '2024-03-11T09:30:00'],
  // Daylight saving time starts on March 31.
  ['0 0 */2 * *', '2024-03-30T09:30', '2024-03-30T09:30', '2024-04-01T09:30:00'],
  ['*/30 * * * *', '2024-03-01T10:10', '2024-03-01T10:20', '2024-03-01T10:30:00'],
  ['0 0 * * *', '2024-03-01T10:10', '2024-03-01T10:20', '2024-03-02T00:00:00'],
])('next run of %s, anchored at %s, after %s: %s', (cron, anchor, now, next) => {
  const zone = 'Europe/Berlin';
  const start = [at(anchor, zone), at(now, zone), zone] as const;
  expect(wallClock(nextRoutineRunDate(cron, ...start), zone)).toBe(next);
  // The one-shot entry is filtered out first, so the remaining schedule still counts as the only
  // one and keeps its anchor.
  expect(nextRoutineRunDateAcross(['@once', cron], ...start)).toEqual(
    nextRoutineRunDate(cron, ...start),
  );
});

test('evaluates an uneven interval as plain cron if there are other schedules', () => {
  const crons = ['*/45 * * * *', '0 9 * * *'];
  const next = nextRoutineRunDateAcross(crons, at('2024-03-01T10:00'), at('2024-03-01T10:50'));
  // Counted from the anchor, the next run would be 11:30. Plain cron restarts at each full hour.
  expect(next).toEqual(at('2024-03-01T11:00'));
  expect(nextRoutineRunDateAcross(['@once'], at('2024-03-01'), at('2024-03-01'))).toBeUndefined();
});

// Fractions are cut or padded to three digits. February 30 would roll over into March and is
// rejected, and Z needs a time before it.
test.each([
  ['2024-06-01T12:00:00.1234', 'Europe/Berlin', '2024-06-01T10:00:00.123Z'],
  [' 2024-06-01 12:00:07.5 ', 'UTC', '2024-06-01T12:00:07.500Z'],
  ['2024-06-01T12:00+02', 'Asia/Tokyo', '2024-06-01T10:00:00.000Z'],
  ['2024-06-01t12:00-0330', 'UTC', '2024-06-01T15:30:00.000Z'],
  ['2024-06-01T12:00z', 'Asia/Tokyo', '2024-06-01T12:00:00.000Z'],
  ['2024-02-29', 'Asia/Tokyo', '2024-02-28T15:00:00.000Z'],
  ['0050-01-01', 'UTC', '0050-01-01T00:00:00.000Z'],
  ['2024-02-30', 'UTC', undefined],
  ['2024-13-01', 'UTC', undefined],
  ['2024-06-01T24:00', 'UTC', undefined],
  ['2024-06-01T12:00+99', 'UTC', undefined],
  ['2024-06-01Z', 'UTC', undefined],
])('parses %s in %s as %s', (text, zone, moment) => {
  expect(zonedDateTime(text, zone)?.toISOString()).toBe(moment);
});

test('reports a schedule as delayed after more than five minutes', () => {
  const late = (active: boolean, nextRunAt: number | null, now: number) =>
    routineScheduleDelayed({ active, nextRunAt }, now);
  // A nextRunAt of 0 is a real time; only null means that no run is planned.
  expect(late(true, 0, 300_001)).toBe(true);
  expect(late(true, 0, 300_000)).toBe(false);
  expect(late(false, 0, 300_001)).toBe(false);
  expect(late(true, null, 300_001)).toBe(false);
});
