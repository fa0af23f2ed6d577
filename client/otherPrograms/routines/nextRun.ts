// The phone gets the next run from the server.
import { TZDate } from '@date-fns/tz';
import { Cron } from 'croner';
import {
  CRON_INTERVAL_MAX,
  type CronPreset,
  cronFields,
  ONCE_ROUTINE_CRON,
  presetFromCron,
} from '../../src/routines/schedulePresets';
import { validTimezoneOrUtc } from '../../src/routines/timeZones';
import { inTwoDigits } from '../../src/text';

const MINUTE_MS = 60_000;
const HOUR_MS = 60 * MINUTE_MS;
const DAY_MS = 24 * HOUR_MS;

export const isOneShotRoutineCron = (expression: string): boolean =>
  expression.trim() === ONCE_ROUTINE_CRON;

export const isOneShotRoutineCrons = (crons: readonly string[]): boolean =>
  crons.length === 1 && crons.every(isOneShotRoutineCron);

export const hasMixedOneShotSchedule = (crons: readonly string[]): boolean =>
  crons.length > 1 && crons.some(isOneShotRoutineCron);

/** Throws for an invalid expression, and for one without a future run. */
export function nextCronDate(expression: string, after: Date, timeZone = 'UTC'): Date {
  if (isOneShotRoutineCron(expression))
    throw new Error('nextCronDate does not apply to one-shot routines');
  const fields = cronFields(expression);
  if (fields.length !== 5) throw new RangeError('Cron expressions must contain five fields');
  const schedule = new Cron(fields.join(' '), { timezone: validTimezoneOrUtc(timeZone) });
  const next = schedule.nextRun(after);
  if (!next) throw new RangeError(`Cron expression has no future run: ${expression}`);
  return next;
}

const earliest = (dates: readonly Date[]): Date | undefined =>
  dates.length ? new Date(Math.min(...dates.map(Number))) : undefined;

/** Skips invalid schedules. */
const upcoming = (crons: readonly string[], after: Date, timeZone?: string) =>
  crons
    .filter((cron) => !isOneShotRoutineCron(cron))
    .flatMap((cron) => {
      try {
        return [{ cron, next: nextCronDate(cron, after, timeZone) }];
      } catch {
        return [];
      }
    });

/** The earliest next run. Ignores invalid schedules. */
export const nextCronDateAcross = (
  crons: readonly string[],
  after: Date,
  timeZone?: string,
): Date | undefined => earliest(upcoming(crons, after, timeZone).map(({ next }) => next));

/** Throws for the first invalid schedule. */
export const nextCronDateAcrossStrict = (
  crons: readonly string[],
  after: Date,
  timeZone?: string,
): Date | undefined =>
  earliest(
    crons
      .filter((cron) => !isOneShotRoutineCron(cron))
      .map((cron) => nextCronDate(cron, after, timeZone)),
  );

/** `fallback` is the time of a one-time routine, which has no cron expression. */
export const resolveRoutineNextRunAt = (
  expression: string,
  after: Date,
  timeZone?: string,
  fallback?: Date,
): Date | undefined =>
  isOneShotRoutineCron(expression) ? fallback : nextCronDate(expression, after, timeZone);

// --- Uneven intervals. In cron, "every 45 minutes" would run at :00, :45 and :00 again.

/** Even intervals divide these. Months differ in length, so no interval of days does. */
const CYCLES = { minutes: 60, hours: 24, days: 1 };

export function unevenInterval(expression: string): CronPreset | undefined {
  if (cronFields(expression).length !== 5) return undefined;
  const preset = presetFromCron(expression);
  const { freq, n, unit } = preset;
  const isUneven = freq === 'Interval' && n <= CRON_INTERVAL_MAX[unit] && CYCLES[unit] % n !== 0;
  return isUneven ? preset : undefined;
}

/** Counts an uneven interval from `anchor`. Evaluates any other schedule as plain cron. */
export function nextRoutineRunDate(
  expression: string,
  anchor: Date,
  now: Date,
  timeZone = 'UTC',
): Date {
  const start = anchor > now ? anchor : now;
  const interval = unevenInterval(expression);
  if (!interval) return nextCronDate(expression, start, timeZone);
  const { n, unit } = interval;
  if (unit === 'days') return nextDay(n, anchor, start, validTimezoneOrUtc(timeZone));
  const step = n * (unit === 'hours' ? HOUR_MS : MINUTE_MS);
  const steps = Math.floor((+start - +anchor) / step) + 1;
  return new Date(+anchor + steps * step);
}

/** Keeps the anchor's time of day across daylight saving changes. */
function nextDay(n: number, anchor: Date, start: Date, timeZone: string): Date {
  const first = new TZDate(+anchor, timeZone);
  const dayNumber = (date: Date) =>
    Date.UTC(date.getFullYear(), date.getMonth(), date.getDate()) / DAY_MS;
  const daysSince = dayNumber(new TZDate(+start, timeZone)) - dayNumber(first);
  for (let k = Math.max(1, Math.floor(daysSince / n)); ; k += 1) {
    const date = [first.getFullYear(), first.getMonth(), first.getDate() + k * n] as const;
    const time = [first.getHours(), first.getMinutes(), first.getSeconds()] as const;
    const next = new Date(+momentOf(date, time, timeZone) + anchor.getMilliseconds());
    if (next > start) return next;
  }
}

/** The next run of a routine. With several schedules, all are evaluated as plain cron. */
export function nextRoutineRunDateAcross(
  crons: readonly string[],
  anchor: Date,
  now: Date,
  timeZone?: string,
): Date | undefined {
  const found = upcoming(crons, anchor > now ? anchor : now, timeZone);
  const [only, ...others] = found;
  return only && !others.length
    ? nextRoutineRunDate(only.cron, anchor, now, timeZone)
    : earliest(found.map(({ next }) => next));
}

const DELAY_MS = 5 * MINUTE_MS;

/** Whether a run is overdue by more than a few minutes. */
export const routineScheduleDelayed = (
  { active, nextRunAt }: { active: boolean; nextRunAt: number | null },
  now = Date.now(),
): boolean =>
  active && nextRunAt !== null && Number.isFinite(nextRunAt) && now - nextRunAt > DELAY_MS;

type Triple = readonly [number, number, number];

/** Converts local time to a date. The month is zero-based. */
function momentOf(date: Triple, time: Triple, timeZone: string): Date {
  const moment = new TZDate(0, timeZone);
  // No daylight saving change skips noon.
  moment.setHours(12);
  moment.setFullYear(...date);
  moment.setHours(...time, 0);
  return new Date(+moment);
}

const DATE_TIME =
  /^(\d{4})-(\d\d)-(\d\d)(?:[T ](\d\d):(\d\d)(?::(\d\d)(?:\.(\d+))?)?(?:(Z)|([+-]\d\d)(?::?(\d\d))?)?)?$/i;

/** Parses a date and time. `timeZone` applies if the text has no offset. */
export function zonedDateTime(text: string, timeZone = 'UTC'): Date | undefined {
  const match = DATE_TIME.exec(text.trim());
  if (!match) return undefined;
  const [year, month, day, hour, minute, second] = match
    .slice(1, 7)
    .map((part) => Number(part ?? 0)) as [number, number, number, number, number, number];
  const [fraction = '', utc, hours, minutes = '00'] = match.slice(7);

  const inUtc = new Date(0);
  inUtc.setUTCFullYear(year, month - 1, day);
  const isDay = inUtc.getUTCMonth() === month - 1 && inUtc.getUTCDate() === day;
  if (!isDay || hour > 23 || minute > 59 || second > 59) return undefined;

  const milliseconds = Number(fraction.slice(0, 3).padEnd(3, '0'));
  if (!utc && !hours) {
    const zone = validTimezoneOrUtc(timeZone);
    const moment = momentOf([year, month - 1, day], [hour, minute, second], zone);
    return new Date(+moment + milliseconds);
  }
  inUtc.setUTCHours(hour, minute, second, milliseconds);
  const moment = new Date(inUtc.toISOString().replace('Z', utc ? 'Z' : `${hours}:${minutes}`));
  return Number.isNaN(+moment) ? undefined : moment;
}

/** The local time in a zone: "2024-06-01T12:00:00". */
export function wallClock(moment: Date, timeZone = 'UTC'): string {
  const local = new TZDate(+moment, validTimezoneOrUtc(timeZone));
  const date = [local.getMonth() + 1, local.getDate()].map(inTwoDigits);
  const time = [local.getHours(), local.getMinutes(), local.getSeconds()].map(inTwoDigits);
  return `${[local.getFullYear(), ...date].join('-')}T${time.join(':')}`;
}
