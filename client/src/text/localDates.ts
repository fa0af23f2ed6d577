const formats = new Map<string, Intl.DateTimeFormat>();

/**
 * Formats a date in the time zone of the device. `Intl.DateTimeFormat` objects are cached, since
 * they are slow to create on phones. They keep their time zone, so the local time is formatted as
 * UTC: this stays correct when the device changes its time zone.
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
