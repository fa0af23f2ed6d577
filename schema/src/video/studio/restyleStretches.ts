import type { VideoTimeline } from '../timeline';
import {
  RESTYLE_MIN_SECONDS,
  RESTYLE_SCENE_LIMIT,
  type RestyleOptions,
  type RestyleStretch,
} from './restyle';
import { lengthOf, type Span, takenSpans, toMilliseconds } from './spans';
import { quoteOf, saidDuring, supportTranscript } from './transcript';

// All values are in seconds. Spans within the tolerance are considered adjacent.
const SPAN_TOLERANCE = 0.002;
const PRICE_TOLERANCE = 0.001;
const LONGEST = 12;
const USUAL = 8;
const SHORT = 4;
const SHORTEST = 1.5;

/** Parts of the original footage that can be restyled. */
export function restyleStretches(
  timeline: VideoTimeline,
  minSeconds = RESTYLE_MIN_SECONDS,
): RestyleStretch[] {
  const transcript = supportTranscript(timeline);
  return runsOf(freeSpans(timeline))
    .flatMap(stretchesOf)
    .filter(
      (stretch) =>
        restyleSourceSeconds(lengthOf(stretch), minSeconds) <= timeline.duration + PRICE_TOLERANCE,
    )
    .slice(0, RESTYLE_SCENE_LIMIT)
    .map((stretch) => ({
      id: restyleStretchId(stretch),
      ...stretch,
      quote: quoteOf(saidDuring(transcript, stretch)),
    }));
}

/** Footage that is not covered by clips or layers. */
function freeSpans(timeline: VideoTimeline): Span[] {
  const taken = takenSpans(timeline);
  const free: Span[] = [];
  const add = (start: number, end: number) =>
    free.push({ start: toMilliseconds(start), end: toMilliseconds(end) });

  for (const scene of timeline.scenes) {
    if (!scene.source || scene.gap || scene.generated) continue;
    let cursor = scene.start;
    for (const { start, end } of taken) {
      if (end <= cursor + SPAN_TOLERANCE) continue;
      if (start >= scene.end - SPAN_TOLERANCE) break;
      if (start > cursor + SPAN_TOLERANCE) add(cursor, start);
      cursor = Math.max(cursor, end);
    }
    if (scene.end > cursor + SPAN_TOLERANCE) add(cursor, scene.end);
  }
  return free;
}

/** Groups adjacent spans. */
function runsOf(spans: readonly Span[]): Span[][] {
  const runs: Span[][] = [];
  for (const span of spans) {
    const run = runs.at(-1);
    if (run && span.start - run.at(-1)!.end <= SPAN_TOLERANCE) run.push(span);
    else runs.push([span]);
  }
  return runs;
}

const stretchesOf = (run: Span[]) =>
  withoutShort(grown(run.flatMap(splitLong))).filter((stretch) => lengthOf(stretch) >= SHORTEST);

function splitLong({ start, end }: Span): Span[] {
  const length = end - start;
  if (length <= LONGEST) return [{ start, end }];
  const count = Math.ceil(length / USUAL);
  const cut = (index: number) => {
    if (index === 0) return start;
    return index === count ? end : toMilliseconds(start + (length * index) / count);
  };
  return Array.from({ length: count }, (_, index) => ({ start: cut(index), end: cut(index + 1) }));
}

/** Merges neighbors until a stretch has the usual length. */
function grown(pieces: readonly Span[]): Span[] {
  const stretches: Span[] = [];
  for (const piece of pieces) {
    const current = stretches.at(-1);
    const limit = current && lengthOf(current) >= SHORT ? USUAL : LONGEST;
    if (current && lengthOf(current) + lengthOf(piece) <= limit) current.end = piece.end;
    else stretches.push({ ...piece });
  }
  return stretches;
}

/**
 * Merges a short stretch with the previous one, or else with the next, if the result isn't too
 * long.
 */
function withoutShort(stretches: readonly Span[]): Span[] {
  const kept: Span[] = [];
  let start: number | undefined;
  stretches.forEach(({ end, ...stretch }, index) => {
    const current = { start: start ?? stretch.start, end };
    start = undefined;
    const fits = (other: Span | undefined) =>
      other !== undefined && lengthOf(other) + lengthOf(current) <= LONGEST;
    const before = kept.at(-1);
    if (lengthOf(current) >= SHORT) kept.push(current);
    else if (before && fits(before)) before.end = end;
    else if (fits(stretches[index + 1])) start = current.start;
    else kept.push(current);
  });
  return kept;
}

export const restyleStretchId = ({ start, end }: Span): string =>
  `restyle-${Math.round(start * 1000)}-${Math.round(end * 1000)}`;

/** Duration to generate for a stretch, in whole seconds. */
export const restyleSourceSeconds = (length: number, minSeconds = RESTYLE_MIN_SECONDS): number =>
  Math.max(minSeconds, Math.ceil(length - PRICE_TOLERANCE));

/** Price of a stretch, or null if its duration is too long or has no price. */
export function restyleSceneQuote(
  options: RestyleOptions,
  quality: RestyleOptions['defaultQuality'],
  stretch: Span,
): { seconds: number; usd: number } | null {
  const seconds = restyleSourceSeconds(lengthOf(stretch), options.minSeconds);
  const offer = options.qualities.find((each) => each.quality === quality);
  const usd = offer?.prices[seconds];
  return usd === undefined || seconds > options.maxSeconds ? null : { seconds, usd };
}

/** The part of the source to send for a stretch. It starts earlier if the video ends too soon. */
export function restyleCutWindow(
  stretch: Span,
  duration: number,
  minSeconds = RESTYLE_MIN_SECONDS,
): { from: number; seconds: number } {
  const seconds = restyleSourceSeconds(lengthOf(stretch), minSeconds);
  const from = Math.max(0, Math.min(stretch.start, duration - seconds));
  return { from: toMilliseconds(from), seconds };
}

/** Choices for the number of stretches: some round numbers, and all. */
export function restyleCountChoices(all: number): {
  counts: number[];
  all?: number;
  preselect: number;
} {
  const counts = [8, 16, 32].filter((count) => count <= all);
  return {
    counts,
    ...(all > 0 && !counts.includes(all) && { all }),
    preselect: Math.min(8, all),
  };
}
