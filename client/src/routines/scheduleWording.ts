/*
 * Turns cron expressions and presets into phrases, with the words supplied by a `CronLabelSet`.
 * `formatCron` first tries `describeCronFields`, which covers weekday lists, days of the month and
 * minutes past the hour, and otherwise describes the preset from `presetFromCron`. Labels receive
 * times in the English 12-hour form, and those from `cronLabels` convert them for the locale.
 * Russian and Polish intervals are built by functions of their own, because their nouns change
 * with the number.
 */
import {
  getActiveUiLocale,
  type MessageKey,
  polishPluralCategory,
  russianPluralCategory,
  t,
} from '@wemblix/i18n';
import { formatLocalDate, inTwoDigits } from '../text';
import {
  type CronIntervalUnit,
  type CronPreset,
  cronFields,
  DEFAULT_CRON,
  formatClock,
  isCronClock,
  isInt,
  ONCE_ROUTINE_CRON,
  parseClock,
  presetFromCron,
  stepValue,
} from './schedulePresets';

// Formats schedules as text, such as "Weekdays at 2:30 PM". Other expressions are shown as "Cron
// …".

/** Either part may be empty. */
export interface SchedulePhrase {
  /**
   * For "Every 15 minutes", this is "Every" and the detail is "15 minutes".
   */
  lead: string;
  detail: string;
}

/** The texts of a language. Times are passed as "9:00 AM". */
export interface CronLabelSet {
  oneTime: string;
  everyHour: string;
  cron: string;
  everyDay: string;
  weekdays: string;
  weekends: string;
  everyMonday: string;
  /**
   * Followed by the text of `onDayAt` or `onThe1stAt`.
   */
  monthly: string;
  /** Sunday first. */
  weekdayNames: readonly string[];
  /**
   * `n` may be 1, which most languages word without the number or with a singular noun.
   */
  interval(n: number, unit: CronIntervalUnit): SchedulePhrase;
  atTime(time: string): string;
  onThe1stAt(time: string): string;
  onDayAt(day: number, time: string): string;
  hourAtMinute(minute: number): string;
  hoursAtMinute?(n: number, minute: number): string;
  daySpan(from: string, to: string): string;
  /**
   * Takes at least one name, in the order in which they are to be listed.
   */
  everyDays(names: readonly string[]): string;
}

/**
 * The index is the weekday number in cron, with Sunday as 0. The names serve both as English text
 * and as message keys, so changing one also affects the translations.
 */
const WEEKDAYS: readonly MessageKey[] = [
  'Sunday',
  'Monday',
  'Tuesday',
  'Wednesday',
  'Thursday',
  'Friday',
  'Saturday',
];

const ordinal = (day: number): string => {
  // Undefined for last digits other than 1, 2 and 3. 22 gives "nd", while 11 to 13 are excluded
  // below and take "th".
  const ending = { 1: 'st', 2: 'nd', 3: 'rd' }[day % 10];
  return `${day}${(day < 11 || day > 13) && ending ? ending : 'th'}`;
};

export const ENGLISH_CRON_LABELS: CronLabelSet = {
  oneTime: 'One-time',
  everyHour: 'Every hour',
  cron: 'Cron',
  everyDay: 'Every day',
  weekdays: 'Weekdays',
  weekends: 'Weekends',
  everyMonday: 'Every Monday',
  monthly: 'Monthly',
  weekdayNames: WEEKDAYS,
  // Cuts the final "s" for a single unit: "minutes" becomes "minute".
  interval: (n, unit) => ({ lead: 'Every', detail: `${n} ${n === 1 ? unit.slice(0, -1) : unit}` }),
  atTime: (time) => `at ${time}`,
  onThe1stAt: (time) => `on the 1st at ${time}`,
  onDayAt: (day, time) => `on the ${ordinal(day)} at ${time}`,
  hourAtMinute: (minute) => `Every hour at :${inTwoDigits(minute)}`,
  hoursAtMinute: (n, minute) => `Every ${n} hours at :${inTwoDigits(minute)}`,
  daySpan: (from, to) => `${from} to ${to}`,
  everyDays: (names) =>
    names.length === 1
      ? `Every ${names[0]}`
      : `Every ${names.slice(0, -1).join(', ')} and ${names.at(-1)}`,
};

/**
 * The one-time marker is checked first because it has no cron fields. The detailed description
 * comes before the preset, which would show "0 9 * * 1,3,5" only as "Cron …".
 */
export function formatCron(expression: string, labels: CronLabelSet = ENGLISH_CRON_LABELS): string {
  if (expression.trim() === ONCE_ROUTINE_CRON) return labels.oneTime;
  return (
    describeCronFields(expression, labels) ?? formatSchedule(presetFromCron(expression), labels)
  );
}

/**
 * Leaves out an empty part, so that no stray space remains.
 */
const joined = ({ lead, detail }: SchedulePhrase) => [lead, detail].filter(Boolean).join(' ');

function describeCronFields(expression: string, labels: CronLabelSet): string | undefined {
  // The defaults keep missing fields from being undefined, and `more` catches expressions with
  // over five fields.
  const [minute = '', hour = '', day = '', month, weekday = '', ...more] = cronFields(expression);
  if (more.length || month !== '*') return undefined;
  const at = Number(minute);
  if (day === '*' && weekday === '*' && isInt(minute)) {
    const isWithinHour = at >= 1 && at <= 59;
    if (hour === '*') return isWithinHour ? labels.hourAtMinute(at) : undefined;
    const hours = stepValue(hour);
    // Other steps restart at midnight, so they are not regular intervals.
    const isRegular = hours !== undefined && hours > 1 && hours < 24 && 24 % hours === 0;
    if (hours) return isRegular && isWithinHour ? labels.hoursAtMinute?.(hours, at) : undefined;
  }
  if (!isCronClock(minute, hour)) return undefined;

  const clock = formatClock(Number(hour), at);
  if (weekday === '*') {
    const isDay = isInt(day) && Number(day) >= 1 && Number(day) <= 31;
    return isDay ? `${labels.monthly} ${labels.onDayAt(Number(day), clock)}` : undefined;
  }
  // An expression that limits both the day of the month and the weekday isn't described here.
  const days = day === '*' ? cronWeekdays(weekday) : undefined;
  return days && `${describeWeekdays(days, labels)} ${labels.atTime(clock)}`;
}

/** Parses a weekday field such as "1-3,5". Both 0 and 7 are Sunday. */
function cronWeekdays(field: string): ReadonlySet<number> | undefined {
  // A set, so repeated days count once, and so does Sunday if written as both 0 and 7.
  const days = new Set<number>();
  for (const item of field.split(',')) {
    // A single day is a range that ends where it starts. An item that doesn't match leaves `first`
    // undefined, which rejects the whole field.
    const [, first, last = first] = /^(\d+)(?:-(\d+))?$/.exec(item) ?? [];
    // Compared as numbers. Ranges that run backwards, such as "5-1", are rejected, and the limit
    // of 7 keeps the loop below short.
    if (!first || Number(first) > Number(last) || Number(last) > 7) return undefined;
    // "5-7" adds 5, 6 and, since 7 % 7 is 0, Sunday.
    for (let day = Number(first); day <= Number(last); day += 1) days.add(day % 7);
  }
  return days;
}

/**
 * Needs at least one day, which `cronWeekdays` ensures.
 */
function describeWeekdays(days: ReadonlySet<number>, labels: CronLabelSet): string {
  // How many of Sunday and Saturday are included. Five days with none of them must be Monday to
  // Friday.
  const isWeekendIn = [0, 6].filter((day) => days.has(day)).length;
  if (days.size === 7) return labels.everyDay;
  if (days.size === 5 && isWeekendIn === 0) return labels.weekdays;
  if (days.size === 2 && isWeekendIn === 2) return labels.weekends;
  // Weeks start on Monday here, so that Sunday is listed last.
  const places = [...days].map((day) => (day + 6) % 7).sort((a, b) => a - b);
  // Turns places back into cron numbers: place 6 becomes 0, Sunday.
  const names = places
    .map((place) => (place + 1) % 7)
    .map((day) => labels.weekdayNames[day] ?? WEEKDAYS[day]!);
  // The places are distinct and sorted, so they are consecutive exactly if last minus first is the
  // count minus one. Friday to Sunday has places 4, 5 and 6, and 6 - 4 = 2. Monday, Saturday and
  // Sunday have 0, 5 and 6 and are listed. Two adjacent days are listed too.
  const isSpan = places.length >= 3 && places.at(-1)! - places[0]! === places.length - 1;
  return isSpan ? labels.daySpan(names[0]!, names.at(-1)!) : labels.everyDays(names);
}

export function describeCronPreset(
  { freq, n, unit, time, cron }: CronPreset,
  labels: CronLabelSet = ENGLISH_CRON_LABELS,
): SchedulePhrase {
  // Keeps lead and detail apart for callers that show them separately; `formatSchedule` joins
  // them.
  switch (freq) {
    case 'Interval':
      return labels.interval(n, unit);
    case 'Every hour':
      return { lead: labels.everyHour, detail: '' };
    case 'Advanced':
      // Shows the same default that `cronFromPreset` writes for an empty expression.
      return { lead: labels.cron, detail: cron || DEFAULT_CRON };
    case 'Weekdays':
      return { lead: labels.weekdays, detail: labels.atTime(time) };
    case 'Every week':
      return { lead: labels.everyMonday, detail: labels.atTime(time) };
    case 'Every month':
      return { lead: labels.monthly, detail: labels.onThe1stAt(time) };
    case 'Every day':
      return { lead: labels.everyDay, detail: labels.atTime(time) };
  }
}

export const formatSchedule = (
  preset: CronPreset,
  labels: CronLabelSet = ENGLISH_CRON_LABELS,
): string => joined(describeCronPreset(preset, labels));

/**
 * Whole phrases as message keys, because the word for "every" can depend on the unit, as in German
 * "Jede Minute".
 */
const EVERY_SINGLE = {
  minutes: 'Every minute',
  hours: 'Every hour',
  days: 'Every day',
} as const;

/** The texts of the active language. `locale` determines the format of times and lists. */
export function cronLabels(locale: string = getActiveUiLocale()): CronLabelSet {
  if (locale === 'en') return ENGLISH_CRON_LABELS;
  const isEastAsian = ['ja', 'zh-CN', 'zh-TW'].includes(locale);
  // Labels get "2:30 PM" and pass on the local form, such as "14:30" in German.
  const clock = (time: string) => ({ time: localizedClock(time, locale) });
  return {
    oneTime: t('One-time'),
    everyHour: t('Every hour'),
    cron: t('Cron'),
    everyDay: t('Every day'),
    weekdays: t('Weekdays'),
    weekends: t('Weekends'),
    everyMonday: t('Every Monday'),
    monthly: t('Monthly'),
    weekdayNames: WEEKDAYS.map((name) => t(name)),
    interval(n, unit) {
      if (locale === 'ru') return russianInterval(n, unit);
      if (locale === 'pl') return polishInterval(n, unit);
      if (n === 1) return { lead: t(EVERY_SINGLE[unit]), detail: '' };
      const params = { n, unit: t(unit) };
      // These languages get one phrase with its own word order, so the lead stays empty.
      return isEastAsian
        ? { lead: '', detail: t('every {n} {unit}', params) }
        : { lead: t('Every'), detail: t('{n} {unit}', params) };
    },
    atTime: (time) => t('at {time}', clock(time)),
    onThe1stAt: (time) => t('on the 1st at {time}', clock(time)),
    onDayAt: (day, time) => t('on day {day} at {time}', { day, ...clock(time) }),
    hourAtMinute: (minute) => t('Every hour at :{minute}', { minute: inTwoDigits(minute) }),
    hoursAtMinute: (n, minute) =>
      t('Every {n} hours at :{minute}', { n, minute: inTwoDigits(minute) }),
    daySpan: (from, to) => t('{from} to {to}', { from, to }),
    // The last name is passed separately so that each translation can place its own "and".
    everyDays: (names) =>
      names.length === 1
        ? t('Every {day}', { day: names[0]! })
        : t('Every {days} and {last}', {
            days: names.slice(0, -1).join(isEastAsian ? '、' : ', '),
            last: names.at(-1)!,
          }),
  };
}

/** Formats a time of day for the locale. Returns an invalid time unchanged. */
export function localizedClock(text: string, locale: string): string {
  // Accepts "9:00 AM" and "14:05". Without a match, `hourText` is undefined, `written` is NaN and
  // the check below fails.
  const [, hourText, half] = /^(\d{1,2}):\d\d ?([AP]M)?$/i.exec(text) ?? [];
  const written = Number(hourText);
  // With AM or PM, the hour runs from 1 to 12, otherwise from 0 to 23. "14:05 PM" is therefore
  // returned as it is.
  const isTime = half ? written >= 1 && written <= 12 : written <= 23;
  const { hour, minute } = parseClock(text);
  if (!isTime || minute > 59) return text;
  try {
    const format = { hour: 'numeric', minute: '2-digit' } as const;
    // The date is arbitrary, as the format includes only the hour and minute.
    return formatLocalDate(new Date(2000, 0, 1, hour, minute), locale, format);
  } catch {
    return text;
  }
}

export function russianPluralForm(n: number, one: string, few: string, many: string): string {
  // The sign is ignored. Any category other than "one" and "few" takes the third form.
  const category = russianPluralCategory(Math.abs(n));
  if (category === 'one') return one;
  return category === 'few' ? few : many;
}

/**
 * The forms for "one", "few" and "many", in the order of the parameters of `russianPluralForm`.
 * They are in the case that follows "every".
 */
const RUSSIAN_UNITS: Readonly<Record<CronIntervalUnit, readonly [string, string, string]>> = {
  minutes: ['минуту', 'минуты', 'минут'],
  hours: ['час', 'часа', 'часов'],
  days: ['день', 'дня', 'дней'],
};

export const russianIntervalUnit = (n: number, unit: CronIntervalUnit): string =>
  russianPluralForm(n, ...RUSSIAN_UNITS[unit]);

export function russianInterval(n: number, unit: CronIntervalUnit): SchedulePhrase {
  const word = russianIntervalUnit(n, unit);
  // Only 1 takes the singular, whose ending follows the gender of the noun: "минуту" is feminine,
  // the other two are masculine. 21 gives "Каждые 21 минуту".
  if (n === 1) return { lead: unit === 'minutes' ? 'Каждую' : 'Каждый', detail: word };
  return { lead: 'Каждые', detail: `${n} ${word}` };
}

/**
 * Keyed by the result of `polishPluralCategory`, so each unit needs all four forms.
 */
const POLISH_UNITS = {
  minutes: { one: 'minutę', few: 'minuty', many: 'minut', other: 'minuty' },
  hours: { one: 'godzinę', few: 'godziny', many: 'godzin', other: 'godziny' },
  days: { one: 'dzień', few: 'dni', many: 'dni', other: 'dnia' },
};

export function polishInterval(n: number, unit: CronIntervalUnit): SchedulePhrase {
  const word = POLISH_UNITS[unit][polishPluralCategory(n)];
  // 1 is left out, as in "Co minutę", while 2 gives "Co 2 minuty".
  return { lead: 'Co', detail: n === 1 ? word : `${n} ${word}` };
}
