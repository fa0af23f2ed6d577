export const inTwoDigits = (value: number): string => String(value).padStart(2, '0');

/** "09:05": what the clock of this device showed at that moment. */
export const clockTime = (moment: Date): string =>
  [moment.getHours(), moment.getMinutes()].map(inTwoDigits).join(':');

/** "1:05": how long something plays. Minutes go on counting past the hour. */
export function playingTime(seconds: number): string {
  const whole = Number.isFinite(seconds) ? Math.max(0, Math.floor(seconds)) : 0;
  return `${Math.floor(whole / 60)}:${inTwoDigits(whole % 60)}`;
}
