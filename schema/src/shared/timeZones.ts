import * as v from 'valibot';
import { text } from './fields';

/** Is it a zone that the platform can format dates in? Plain offsets like "+02:00" are not. */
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
