import * as v from 'valibot';
import { text } from './fields';

/** Is this time zone supported by `Intl`? UTC offsets such as "+02:00" are rejected. */
export function isValidTimeZone(timeZone: string): boolean {
  if (/^[+-]/.test(timeZone)) return false;
  try {
    new Intl.DateTimeFormat('en-US', { timeZone });
    return true;
  } catch {
    return false;
  }
}

export const TimeZoneSchema = v.pipe(text(1, 64), v.check(isValidTimeZone, 'Unknown timezone'));
export type TimeZone = v.InferInput<typeof TimeZoneSchema>;
