/** Marks a routine that runs one time, in the place of its schedule. */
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

/** A schedule as a form holds it. */
export interface CronPreset {
  freq: (typeof CRON_FREQS)[number];
  /** Of an "Interval". */
  n: number;
  unit: CronIntervalUnit;
  /** "9:00 AM"; of all that run at a time of day. */
  time: string;
  /** What only an "Advanced" schedule says: the expression itself. */
  cron: string;
}

export const defaultCronPreset = (): CronPreset => ({
  freq: 'Every day',
  n: 3,
  unit: 'minutes',
  time: '9:00 AM',
  cron: '',
});

export const isInt = (field: string): boolean => /^\d+$/.test(field);

/** The 5 of "every 5th": "*\/5". */
export const stepValue = (field: string): number | undefined =>
  Number(/^\*\/(\d+)$/.exec(field)?.[1]) || undefined;

/** Do the two fields name one time of day? */
export const isCronClock = (minute: string, hour: string): boolean =>
  isInt(minute) && isInt(hour) && Number(minute) <= 59 && Number(hour) <= 23;

/** "2:05 PM" */
export const formatClock = (hour: number, minute: number): string =>
  `${hour % 12 || 12}:${String(minute).padStart(2, '0')} ${hour < 12 ? 'AM' : 'PM'}`;

export const cronFields = (expression: string): string[] => expression.trim().split(/\s+/);

/** By the day of the month and that of the week. */
const FREQS_BY_DAYS: Readonly<Record<string, CronPreset['freq']>> = {
  '* *': 'Every day',
  '* 1-5': 'Weekdays',
  '* 1': 'Every week',
  '1 *': 'Every month',
};

export function presetFromCron(expression: string): CronPreset {
  const preset = (own: Partial<CronPreset>) => ({ ...defaultCronPreset(), ...own });
  const advanced = preset({ freq: 'Advanced', cron: expression.trim() });
  const [minute, hour, day, month, weekday] = cronFields(expression);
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
  const freq = FREQS_BY_DAYS[`${day} ${weekday}`];
  return freq ? preset({ freq, time: formatClock(Number(hour), Number(minute)) }) : advanced;
}
