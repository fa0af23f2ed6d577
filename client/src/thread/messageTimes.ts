/*
 * Decides which messages of a thread show a time above them, and words these times for a locale.
 * Timestamps arrive as strings and may be absent or unreadable, so each is parsed first and
 * checked before it is compared or formatted. Days are compared by their number in the local
 * calendar, both for separators and for the choice between "today", "yesterday", a weekday and a
 * date.
 */
import type { ThreadMessage } from '@wemblix/schema/thread';
import { clockTime, formatLocalDate, inTwoDigits } from '../text';

type DatedMessage = Pick<ThreadMessage, 'id'> & { createdAt?: string };

const QUIET_MS = 15 * 60_000;
const DAY_MS = 86_400_000;

/**
 * A missing time becomes an invalid date instead of 1970, so one NaN check covers both missing and
 * unreadable times.
 */
const timeOf = (time: string | undefined) => new Date(time ?? Number.NaN);
/** The number of a calendar day. Calculated in UTC, where every day has 24 hours. */
const localDay = (date: Date) =>
  Date.UTC(date.getFullYear(), date.getMonth(), date.getDate()) / DAY_MS;

export function needsTimeSeparator(time: string, previousTime?: string): boolean {
  const date = timeOf(time);
  if (Number.isNaN(date.getTime())) return false;
  if (previousTime === undefined) return true;
  const previous = timeOf(previousTime);
  if (Number.isNaN(previous.getTime())) return false;
  // A message dated before its predecessor on the same day has a negative gap and gets no
  // separator.
  return localDay(date) !== localDay(previous) || date.getTime() - previous.getTime() >= QUIET_MS;
}

/** The messages that show the time above them: the first of a day, and after a pause. */
export function timeSeparatorIds(messages: readonly DatedMessage[]): Set<string> {
  const ids = new Set<string>();
  let previousTime: string | undefined;
  for (const { id, createdAt } of messages) {
    if (!createdAt) continue;
    if (needsTimeSeparator(createdAt, previousTime)) ids.add(id);
    // The gap is measured from the preceding dated message, whether or not that one has a
    // separator. Messages that are 14 minutes apart therefore never add up to a pause.
    previousTime = createdAt;
  }
  return ids;
}

/** Returns `plain` if the engine doesn't support the locale: it then throws. */
function inLocale(date: Date, locale: string, format: Intl.DateTimeFormatOptions, plain: string) {
  try {
    return formatLocalDate(date, locale, format);
  } catch {
    return plain;
  }
}

const timeOfDay = (date: Date, locale: string) =>
  inLocale(date, locale, { hour: 'numeric', minute: '2-digit' }, clockTime(date));

export function formatMessageTime(time: string | undefined, locale: string): string {
  const date = timeOf(time);
  return Number.isNaN(date.getTime()) ? '' : timeOfDay(date, locale);
}

export function formatTimeSeparator(
  time: string,
  locale: string,
  labels: { today: string; yesterday: string },
  now: Date | number = Date.now(),
): string {
  const date = timeOf(time);
  if (Number.isNaN(date.getTime())) return '';
  const today = new Date(now);
  const daysAgo = localDay(today) - localDay(date);
  if (daysAgo === 0) return `${labels.today} ${timeOfDay(date, locale)}`;
  if (daysAgo === 1) return `${labels.yesterday} ${timeOfDay(date, locale)}`;

  const plainDate = [date.getFullYear(), date.getMonth() + 1, date.getDate()]
    .map(inTwoDigits)
    .join('-');
  // Stops at six days, because a week ago has the same weekday name as today. Future days give a
  // negative number and are written as a date.
  if (daysAgo >= 2 && daysAgo <= 6)
    return `${inLocale(date, locale, { weekday: 'long' }, plainDate)} ${timeOfDay(date, locale)}`;
  return inLocale(
    date,
    locale,
    {
      month: 'short',
      day: 'numeric',
      year: date.getFullYear() === today.getFullYear() ? undefined : 'numeric',
      hour: 'numeric',
      minute: '2-digit',
    },
    `${plainDate} ${timeOfDay(date, locale)}`,
  );
}
