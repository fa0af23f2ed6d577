import type { AdReportRange } from '@wemblix/schema/business';

// Days are ISO dates ("2024-02-29"). They compare as strings; date arithmetic uses midnight UTC.

const DAY_MS = 86_400_000;

export const AD_DATE_PRESETS = ['today', 'yesterday', 'last7', 'thisMonth', 'last30'] as const;
export type AdDatePreset = (typeof AD_DATE_PRESETS)[number];

export type AdDateFilter = { preset: AdDatePreset } | AdReportRange;

export type AdGranularity = 'day' | 'week' | 'month';

const dayOf = (time: number) => new Date(time).toISOString().slice(0, 10);

export const addAdDays = (day: string, count: number) => dayOf(Date.parse(day) + count * DAY_MS);

// Caches formatters, which are expensive to create. Null marks a time zone that the platform
// doesn't support.
const formatters = new Map<string, Intl.DateTimeFormat | null>();

function dayFormat(timeZone: string) {
  let formatter = formatters.get(timeZone);
  if (formatter === undefined) {
    try {
      formatter = new Intl.DateTimeFormat('en-US', {
        timeZone,
        year: 'numeric',
        month: '2-digit',
        day: '2-digit',
      });
    } catch {
      formatter = null;
    }
    formatters.set(timeZone, formatter);
  }
  return formatter;
}

/** By default in the device's time zone. Falls back to UTC for an unsupported one. */
export function adToday(now: Date, timeZone?: string): string {
  if (timeZone === undefined) return dayOf(now.getTime() - now.getTimezoneOffset() * 60_000);
  const parts = dayFormat(timeZone)?.formatToParts(now);
  if (!parts) return dayOf(now.getTime());
  const part = (name: string) => parts.find(({ type }) => type === name)?.value;
  return `${part('year')}-${part('month')}-${part('day')}`;
}

/** The first and last day of a filter. "last7" and "last30" end yesterday. */
export function resolveAdDateRange(
  filter: AdDateFilter,
  timeZone?: string,
  now = new Date(),
): AdReportRange {
  if ('from' in filter) {
    const { from, to } = filter;
    return from <= to ? { from, to } : { from: to, to: from };
  }
  const today = adToday(now, timeZone);
  const yesterday = addAdDays(today, -1);
  switch (filter.preset) {
    case 'today':
      return { from: today, to: today };
    case 'yesterday':
      return { from: yesterday, to: yesterday };
    case 'last7':
      return { from: addAdDays(today, -7), to: yesterday };
    case 'last30':
      return { from: addAdDays(today, -30), to: yesterday };
    case 'thisMonth':
      return { from: adBucketStart(today, 'month'), to: today };
  }
}

export const spanOf = (periods: readonly AdReportRange[]): AdReportRange => ({
  from: periods.map(({ from }) => from).sort()[0]!,
  to: periods
    .map(({ to }) => to)
    .sort()
    .at(-1)!,
});

/** The first day of the week (Monday) or month that contains the day. */
export function adBucketStart(day: string, granularity: AdGranularity): string {
  if (granularity === 'day') return day;
  if (granularity === 'month') return `${day.slice(0, 8)}01`;
  const time = Date.parse(day);
  return dayOf(time - ((new Date(time).getUTCDay() + 6) % 7) * DAY_MS);
}

function bucketEnd(start: string, granularity: AdGranularity): string {
  if (granularity === 'day') return start;
  if (granularity === 'week') return addAdDays(start, 6);
  return addAdDays(adBucketStart(addAdDays(start, 31), 'month'), -1);
}

/** `start` is the first day of the calendar unit; `from` and `to` are within the queried range. */
export interface AdBucket extends AdReportRange {
  start: string;
}

export function adBuckets({ from, to }: AdReportRange, granularity: AdGranularity): AdBucket[] {
  const buckets: AdBucket[] = [];
  for (let start = adBucketStart(from, granularity); start <= to; ) {
    const end = bucketEnd(start, granularity);
    buckets.push({ start, from: start > from ? start : from, to: end < to ? end : to });
    start = addAdDays(end, 1);
  }
  return buckets;
}
