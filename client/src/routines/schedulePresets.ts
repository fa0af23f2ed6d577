/*
 * Converts between the presets of a schedule form and cron expressions. `presetFromCron`
 * recognizes the expressions that `cronFromPreset` writes for valid presets and keeps others as
 * "Advanced", so that no schedule is lost. Both go through a 12-hour text such as "9:00 AM", which
 * `formatClock` writes and `parseClock` reads. The interval helpers limit the amounts that are
 * offered for a unit.
 */
import { inTwoDigits } from '../text';

/** Replaces the cron expression of a one-time routine. */
export const ONCE_ROUTINE_CRON = '@once';

export const CRON_FREQS = [
  'Every hour',
  'Every day',
  'Weekdays',
  'Every week',
  'Every month',
  'Interval',
  'Advanced',
] as const;
export type CronIntervalUnit = 'minutes' | 'hours' | 'days';

/**
 * The largest step for each unit. `cronFromPreset` doesn't enforce it; `clampIntervalAmount` does.
 */
export const CRON_INTERVAL_MAX: Readonly<Record<CronIntervalUnit, number>> = {
  minutes: 59,
  hours: 23,
  days: 31,
};
const INTERVAL_AMOUNTS = [1, 2, 3, 5, 10, 15, 30, 45];

export interface CronPreset {
  freq: (typeof CRON_FREQS)[number];
  /** For "Interval". */
  n: number;
  unit: CronIntervalUnit;
  /** Such as "9:00 AM", for presets that run at a time of day. */
  time: string;
  /** The expression of an "Advanced" schedule. */
  cron: string;
}

/**
 * Gives a new object on each call. Callers spread it to fill the fields that their frequency
 * doesn't use.
 */
export const defaultCronPreset = (): CronPreset => ({
  freq: 'Every day',
  n: 3,
  unit: 'minutes',
  time: '9:00 AM',
  cron: '',
});

/**
 * Accepts digits only, so "", "-1", "*" and "1-5" are all rejected.
 */
export const isInt = (field: string): boolean => /^\d+$/.test(field);

/** Parses the 5 of "*\/5". */
export const stepValue = (field: string): number | undefined =>
  Number(/^\*\/(\d+)$/.exec(field)?.[1]) || undefined;

export const isCronClock = (minute: string, hour: string): boolean =>
  isInt(minute) && isInt(hour) && Number(minute) <= 59 && Number(hour) <= 23;

/** "2:05 PM" */
export const formatClock = (hour: number, minute: number): string =>
  `${hour % 12 || 12}:${inTwoDigits(minute)} ${hour < 12 ? 'AM' : 'PM'}`;

/** Parses "2:05 PM" or "14:05". */
export function parseClock(text: string): { hour: number; minute: number } {
  // "9 PM" has no colon, so its minutes default to "00".
  const [hours = '', minutes = '00'] = text.split(':');
  const written = Number.parseInt(hours, 10);
  // Only 1 to 11 PM add 12 hours: "2:05 PM" gives 14, "12:05 PM" stays at 12, and "12:30 AM"
  // becomes 0. A 24-hour time has no suffix and is kept. The range isn't checked here.
  const isAfternoon = /pm/i.test(text) && written < 12;
  const isMidnight = /am/i.test(text) && written === 12;
  const hour = isMidnight ? 0 : written + (isAfternoon ? 12 : 0);
  return { hour, minute: Number(minutes.slice(0, 2)) };
}

export const cronFields = (expression: string): string[] => expression.trim().split(/\s+/);

/** By day of month and weekday. */
const FREQS_BY_DAYS: Readonly<Record<string, CronPreset['freq']>> = {
  '* *': 'Every day',
  '* 1-5': 'Weekdays',
  '* 1': 'Every week',
  '1 *': 'Every month',
};

/**
 * Tries intervals first, then a fixed time on known days, and falls back to "Advanced" with the
 * trimmed expression.
 */
export function presetFromCron(expression: string): CronPreset {
  const preset = (own: Partial<CronPreset>) => ({ ...defaultCronPreset(), ...own });
  const advanced = preset({ freq: 'Advanced', cron: expression.trim() });
  const [minute, hour, day, month, weekday] = cronFields(expression);
  // With fewer than five fields, `weekday` is undefined. No preset can express a particular month.
  if (!minute || !hour || !day || !weekday || month !== '*') return advanced;

  if (weekday === '*') {
    const every = (n: number, unit: CronIntervalUnit) => preset({ freq: 'Interval', n, unit });
    const [minutes, hours, days] = [minute, hour, day].map(stepValue);
    if (hour === '*' && day === '*') {
      if (minute === '0') return preset({ freq: 'Every hour' });
      if (minutes) return every(minutes, 'minutes');
    }
    if (minute === '0' && hours && day === '*') return every(hours, 'hours');
    if (minute === '0' && hour === '0' && days) return every(days, 'days');
  }

  if (!isCronClock(minute, hour)) return advanced;
  // "30 14 * * 1-5" looks up "* 1-5" and gives "Weekdays" at "2:30 PM".
  const freq = FREQS_BY_DAYS[`${day} ${weekday}`];
  return freq ? preset({ freq, time: formatClock(Number(hour), Number(minute)) }) : advanced;
}

/** The default of an empty "Advanced" schedule. */
export const DEFAULT_CRON = '*/3 * * * *';
const DEFAULT_AMOUNT = 5;

type WrittenPreset = Pick<CronPreset, 'freq' | 'unit'> & Partial<CronPreset>;

export function cronFromPreset({ freq, unit, n = 0, time, cron = '' }: WrittenPreset): string {
  const { hour, minute } = parseClock(time ?? defaultCronPreset().time);
  // Cron puts the minute first: "5:07 PM" becomes "7 17".
  const at = `${minute} ${hour}`;
  const amount = Number.isFinite(n) && n > 0 ? n : DEFAULT_AMOUNT;
  switch (freq) {
    case 'Advanced':
      return cron.trim() || DEFAULT_CRON;
    case 'Every hour':
      return '0 * * * *';
    case 'Interval':
      if (unit === 'days') return `0 0 */${amount} * *`;
      return unit === 'hours' ? `0 */${amount} * * *` : `*/${amount} * * * *`;
    case 'Weekdays':
      return `${at} * * 1-5`;
    case 'Every week':
      return `${at} * * 1`;
    case 'Every month':
      return `${at} 1 * *`;
    case 'Every day':
      return `${at} * * *`;
  }
}

/** The choices for a unit, including the current amount. */
export function cronIntervalAmounts(unit: CronIntervalUnit, current?: number): number[] {
  // A set, so that a current amount which is already a choice isn't listed twice.
  const amounts = new Set(INTERVAL_AMOUNTS);
  if (current !== undefined) amounts.add(current);
  // Sorted as numbers, because the default order would put 10 before 2. The amount 1 fits every
  // unit, so the list is never empty and `clampIntervalAmount` can take its last item.
  return [...amounts].filter((n) => n <= CRON_INTERVAL_MAX[unit]).sort((a, b) => a - b);
}

/** Returns the amount, or the largest choice if it is too large for the unit. */
export const clampIntervalAmount = (amount: number, unit: CronIntervalUnit): number =>
  amount <= CRON_INTERVAL_MAX[unit] ? amount : cronIntervalAmounts(unit).at(-1)!;
