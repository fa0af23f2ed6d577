/** The canonical name of the zone, by default the device's. Undefined if it is not supported. */
export const resolvedZone = (timeZone?: string): string | undefined => {
  try {
    return new Intl.DateTimeFormat('en-US', { timeZone }).resolvedOptions().timeZone || undefined;
  } catch {
    return undefined;
  }
};

export const deviceTimeZone = (): string | undefined => resolvedZone();

export const validTimezoneOrUtc = (timeZone: string): string =>
  resolvedZone(timeZone) ? timeZone : 'UTC';
