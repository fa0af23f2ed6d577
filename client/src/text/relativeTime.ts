/*
 * Rounds the age down at each step and returns the first unit that fits: 7,199 seconds are 119
 * minutes, so "1h ago".
 */
import { dateLocaleForUi, type t as translate } from '@wemblix/i18n';

import { formatLocalDate } from './localDates';

/** Formats how long ago something happened, as in "5m ago". After a week, returns the date. */
export function formatActivityRelativeTime(
  time: string,
  { now, t }: { now: number; t: typeof translate },
): string {
  const then = Date.parse(time);
  // An unreadable time gives an empty text.
  if (Number.isNaN(then)) return '';
  const seconds = Math.floor((now - then) / 1000);
  // Times after `now` have negative seconds and end here too.
  if (seconds < 60) return t('just now');
  const minutes = Math.floor(seconds / 60);
  if (minutes < 60) return t('{count}m ago', { count: minutes });
  const hours = Math.floor(minutes / 60);
  if (hours < 24) return t('{count}h ago', { count: hours });
  const days = Math.floor(hours / 24);
  if (days < 7) return t('{count}d ago', { count: days });
  return formatLocalDate(new Date(then), dateLocaleForUi(), { month: 'short', day: 'numeric' });
}
