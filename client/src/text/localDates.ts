const formats = new Map<string, Intl.DateTimeFormat>();

/**
 * Formats a date in the time zone of the device. `Intl.DateTimeFormat` objects are cached, since
 * they are slow to create on phones. They keep their time zone, so the local time is formatted as
 * UTC.
 */
export function formatLocalDate(
  moment: Date,
  locale: string,
  options: Intl.DateTimeFormatOptions,
): string {
  const key = JSON.stringify([locale, options]);
  const format =
    formats.get(key) ?? new Intl.DateTimeFormat(locale, { ...options, timeZone: 'UTC' });
  formats.set(key, format);
  return format.format(moment.getTime() - moment.getTimezoneOffset() * 60_000);
}

const YEAR_MS = 365 * 24 * 3_600_000;
/** More than the JavaScript engine of the phone caches. */
const CACHED_OFFSETS = 40;

/**
 * Call it when the device may have changed its time zone. The JavaScript engine of the phone never
 * forgets a cached offset, but the offsets of other years replace the current one.
 */
export function refreshTimeZone(): void {
  for (let year = 0; year < CACHED_OFFSETS; year++) new Date(year * YEAR_MS).getTimezoneOffset();
}
