import type { VideoTimeline } from '../timeline';

/** A time range of the video, in seconds. @internal */
export interface Span {
  start: number;
  end: number;
}

/** @internal */
export const lengthOf = ({ start, end }: Span) => end - start;

/** @internal */
export const toMilliseconds = (seconds: number) => Math.round(seconds * 1000) / 1000;

/** @internal */
export const overlaps = (one: Span, other: Span) => one.end > other.start && one.start < other.end;

/** Spans of the main track that are covered by clips or layers, ordered by start. @internal */
export const takenSpans = (
  { supportClips = [], sceneLayers = [] }: Pick<VideoTimeline, 'supportClips' | 'sceneLayers'>,
  others: readonly Span[] = [],
): Span[] => [...supportClips, ...sceneLayers, ...others].sort((a, b) => a.start - b.start);
