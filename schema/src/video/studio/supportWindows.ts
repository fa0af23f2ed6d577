import type { VideoTimeline } from '../timeline';
import { lengthOf, type Span, takenSpans, toMilliseconds } from './spans';
import {
  SUPPORT_SCENE_LIMIT,
  type SupportCandidate,
  type SupportModel,
  type SupportPlan,
} from './supportClips';
import { quoteOf, saidDuring, supportTranscript } from './transcript';

// Possible positions of support clips. Windows have different lengths, to avoid a regular rhythm of
// cuts.

// In seconds.
const LEAD_IN = 2.5;
const END_RESERVE = 3;
const MEAN_WINDOW = 2.85;
const SPACING = 0.18;
const SHORTEST_WINDOW = 1;
const SHORTEST_IN_GAP = 2;
const PRICE_TOLERANCE = 0.001;

const WEIGHTS = [1.12, 0.8, 1.48, 0.92, 0.83, 1.04, 0.81];
const MAX_BEATS = 32;

/** A possible position of a clip, with the transcript at this time. */
export interface SupportCueWindow {
  slot: number;
  start: number;
  /** Maximum duration in seconds. */
  limit: number;
  quote: string;
  beats: { at: number; text: string }[];
}

/** `taken` contains additional spans that are excluded. */
export function supportCueWindows(
  timeline: VideoTimeline,
  taken: readonly Span[] = [],
): SupportCueWindow[] {
  const { duration } = timeline;
  const transcript = supportTranscript(timeline);
  let cursor = Math.min(LEAD_IN, Math.max(0, duration - END_RESERVE));
  const usable = duration - cursor;
  if (!transcript.length || usable < SHORTEST_WINDOW) return [];

  const windows: SupportCueWindow[] = [];
  const offer = (from: number, to: number) => {
    if (to - from < SHORTEST_WINDOW) return;
    const said = saidDuring(transcript, { start: from, end: to });
    if (!said.length) return;
    const start = Math.ceil(Math.max(from, said[0]!.start) * 1000) / 1000;
    const limit = toMilliseconds(Math.floor(to * 1000) / 1000 - start);
    if (limit < SHORTEST_WINDOW) return;
    windows.push({
      slot: windows.length,
      start,
      limit,
      quote: quoteOf(said),
      beats: said
        .slice(0, MAX_BEATS)
        .map((entry) => ({ at: Math.max(start, entry.start), text: entry.text })),
    });
  };

  const spans = takenSpans(timeline, taken);
  const weights = Array.from(
    { length: windowCount(usable) },
    (_, index) => WEIGHTS[index % WEIGHTS.length]!,
  );
  const unit = usable / weights.reduce((sum, weight) => sum + weight, 0);
  weights.forEach((weight, index) => {
    const isLast = index === weights.length - 1;
    const boundary = isLast ? duration : cursor + unit * weight;
    const stop = isLast ? boundary : boundary - SPACING;
    for (const { start, end } of spans) {
      if (start >= stop) break;
      if (end <= cursor) continue;
      offer(cursor, start);
      cursor = Math.max(cursor, end);
    }
    offer(cursor, stop);
    // A clip may extend into the next window, which still starts at its boundary.
    cursor = boundary;
  });
  return windows;
}

const clipCount = (count: number) => Math.min(SUPPORT_SCENE_LIMIT, Math.max(1, Math.round(count)));
const windowCount = (usable: number) => clipCount(usable / MEAN_WINDOW);

/** Groups the windows between two covered spans. */
export function supportGaps(
  timeline: VideoTimeline,
  taken: readonly Span[] = [],
): SupportCueWindow[][] {
  const spans = takenSpans(timeline, taken);
  const gaps = new Map<number, SupportCueWindow[]>();
  for (const window of supportCueWindows(timeline, taken)) {
    if (window.limit < SHORTEST_IN_GAP) continue;
    const passed = spans.filter(({ end }) => end <= window.start).length;
    const gap = gaps.get(passed);
    if (gap) gap.push(window);
    else gaps.set(passed, [window]);
  }
  return [...gaps.values()];
}

/** Number of clips by pace, for a duration in seconds. */
export function supportPaceCounts(duration: number): { low: number; medium: number; high: number } {
  const high = windowCount(duration - LEAD_IN);
  const atMostHigh = (count: number) => Math.min(high, clipCount(count));
  return { low: atMostHigh(duration / 11), medium: atMostHigh(duration / 6.6), high };
}

/** The most important candidates, sorted by time. */
export const selectSupportScenes = (
  { candidates }: Pick<SupportPlan, 'candidates'>,
  count: number,
): SupportCandidate[] =>
  [...candidates]
    .sort((a, b) => a.rank - b.rank)
    .slice(0, Math.max(count, 0))
    .sort((a, b) => a.start - b.start);

/** Price of the shortest clip that covers a candidate, or null if none is long enough. */
export function supportSceneQuote(
  { prices }: Pick<SupportModel, 'prices'>,
  candidate: Span,
): { seconds: number; usd: number } | null {
  const offers = Object.entries(prices)
    .map(([key, usd]) => ({ seconds: Number(key), usd }))
    .filter(
      ({ seconds }) =>
        Number.isInteger(seconds) && seconds >= lengthOf(candidate) - PRICE_TOLERANCE,
    );
  return offers.length ? offers.reduce((a, b) => (b.seconds < a.seconds ? b : a)) : null;
}
