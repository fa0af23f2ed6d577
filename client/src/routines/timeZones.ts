/** The zone as the platform names it, by default that of the device; nothing where it knows none. */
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
