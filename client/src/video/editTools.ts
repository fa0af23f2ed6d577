import { VIDEO_TIMELINE_TIME_TOLERANCE as TOLERANCE } from '@wemblix/schema/video';

// What all edits of a timeline share. Scene ends lie on frames, which milliseconds miss: so one edge
// may be rounded and its neighbour not, and times are compared with some slack.

export interface Span {
  start: number;
  end: number;
}

/** Two edges that met before an edit lie no further apart after its roundings, in seconds. */
export const ROUNDING_SLACK = 0.002;

/** A piece that is no longer is left out: rounded, it may have no length. */
export const LEAST_PIECE = 0.001;

// Adding 0 turns a negative zero into a plain one.
export const toMilliseconds = (seconds: number) => Math.round(seconds * 1000) / 1000 + 0;
export const toNineDecimals = (seconds: number) => Number(seconds.toFixed(9)) + 0;

export const isSameTime = (time: number, other: number) => Math.abs(time - other) <= TOLERANCE;
export const isNearTime = (time: number, other: number) => Math.abs(time - other) <= ROUNDING_SLACK;

export const lengthOf = ({ start, end }: Span) => end - start;
export const overlaps = (a: Span, b: Span) =>
  a.start < b.end - TOLERANCE && b.start < a.end - TOLERANCE;

export const byStart = (a: Span, b: Span) => a.start - b.start;

/** The start nearest to the wanted one that keeps the item inside the video. */
export const fittedStart = (item: Span, start: number, duration: number) =>
  Math.max(0, Math.min(start, toNineDecimals(duration - toNineDecimals(lengthOf(item)))));

type Identified = { readonly id: string };

/** Ids have 200 characters at most; the end of a part's id needs some of them. */
const MAX_STEM_LENGTH = 182;
export const idStem = (id: string) => id.slice(0, MAX_STEM_LENGTH);

/** The first free id that begins so and ends in a number. */
export function numberedId(beginning: string, taken: Iterable<Identified>, from = 1): string {
  const ids = new Set<string>();
  for (const { id } of taken) ids.add(id);
  let number = from;
  while (ids.has(beginning + number)) number++;
  return beginning + number;
}

/** The id of a piece cut from an item. */
export const freshVideoPartId = (id: string, taken: Iterable<Identified>): string =>
  numberedId(`${idStem(id)}-part-`, taken);

export const isPartOf = (id: string, whole: string) =>
  id === whole || id.startsWith(`${idStem(whole)}-part-`);

/** A record without some of its members. */
export function without<T extends object, K extends keyof T>(record: T, ...keys: K[]): Omit<T, K> {
  const copy = { ...record };
  for (const key of keys) delete copy[key];
  return copy;
}

/** A record whose optional member is gone rather than undefined. */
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
