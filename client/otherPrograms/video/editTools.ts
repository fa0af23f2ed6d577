import { VIDEO_TIMELINE_TIME_TOLERANCE as TOLERANCE } from '@wemblix/schema/video';

// Shared helpers for timeline edits. Scene ends are frame times, which are not whole milliseconds.
// Since only one of two adjacent edges may have been rounded, times are compared with a tolerance.

export interface Span {
  start: number;
  end: number;
}

/** The maximum distance, in seconds, of adjacent edges after an edit rounded them. */
export const ROUNDING_SLACK = 0.002;

/**
 * The minimum length of a piece in seconds. Shorter ones could have no length after rounding. It is
 * above a millisecond, since differences of rounded times are not exact.
 */
export const LEAST_PIECE = 0.0011;

// Adding 0 converts -0 to 0.
export const toMilliseconds = (seconds: number) => Math.round(seconds * 1000) / 1000 + 0;
export const toNineDecimals = (seconds: number) => Number(seconds.toFixed(9)) + 0;

export const isSameTime = (time: number, other: number) => Math.abs(time - other) <= TOLERANCE;
export const isNearTime = (time: number, other: number) => Math.abs(time - other) <= ROUNDING_SLACK;

export const lengthOf = ({ start, end }: Span) => end - start;
export const overlaps = (a: Span, b: Span) =>
  a.start < b.end - TOLERANCE && b.start < a.end - TOLERANCE;

export const byStart = (a: Span, b: Span) => a.start - b.start;

/** Limits the start so that the item stays within the video. */
export const fittedStart = (item: Span, start: number, duration: number) =>
  Math.max(0, Math.min(start, toNineDecimals(duration - toNineDecimals(lengthOf(item)))));

type Identified = { readonly id: string };

/** Ids are limited to 200 characters, and the suffix of a part needs some of them. */
const MAX_STEM_LENGTH = 182;
export const idStem = (id: string) => id.slice(0, MAX_STEM_LENGTH);

/** Appends the first number that results in an unused id. */
export function numberedId(beginning: string, taken: Iterable<Identified>, from = 1): string {
  const ids = new Set<string>();
  for (const { id } of taken) ids.add(id);
  let number = from;
  while (ids.has(beginning + number)) number++;
  return beginning + number;
}

export const freshVideoPartId = (id: string, taken: Iterable<Identified>): string =>
  numberedId(`${idStem(id)}-part-`, taken);

export const isPartOf = (id: string, whole: string) =>
  id === whole || id.startsWith(`${idStem(whole)}-part-`);

export function without<T extends object, K extends keyof T>(record: T, ...keys: K[]): Omit<T, K> {
  const copy = { ...record };
  for (const key of keys) delete copy[key];
  return copy;
}

/** Sets an optional property, or deletes it if the value is undefined. */
export function withMember<T extends object, K extends keyof T>(
  record: T,
  key: K,
  value: T[K] | undefined,
): T {
  const copy = { ...record };
  if (value === undefined) delete copy[key];
  else copy[key] = value;
  return copy;
}
