const formats = new Map<string, Intl.DateTimeFormat>();

/**
 * A moment as the calendar and the clock of this device show it. Formats are kept, since a phone takes
 * long to make one and a list needs one a row. A format also keeps the time zone of its making, so each
 * is told the local time as if it were UTC: in another country it goes on with the time there.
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
