export const inTwoDigits = (value: number): string => String(value).padStart(2, '0');

/** Formats a time in the time zone of the device, as in "09:05". */
export const clockTime = (moment: Date): string =>
  [moment.getHours(), moment.getMinutes()].map(inTwoDigits).join(':');

/** Formats a duration, as in "1:05". Minutes continue after 59. */
export function playingTime(seconds: number): string {
  const whole = Number.isFinite(seconds) ? Math.max(0, Math.floor(seconds)) : 0;
  return `${Math.floor(whole / 60)}:${inTwoDigits(whole % 60)}`;
}
