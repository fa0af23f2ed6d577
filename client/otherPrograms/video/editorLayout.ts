/*
 * Converts between seconds and pixels for the lanes, clips, transition markers and ruler of a
 * timeline editor. The functions are pure: zoom, duration and width come in as arguments and
 * nothing is stored. `layoutVideoLanes` returns raw positions, so insets, narrower markers and
 * extra rows have to come from `videoClipBounds`, `videoTransitionBounds` and `videoClipRows`. The
 * latter two work in sorted order but return their results in the order of the input.
 */
import { VIDEO_TIMELINE_TIME_TOLERANCE, type VideoTimeline } from '@wemblix/schema/video';
import { clampVideoTime, formatVideoTime } from '../../src/video/names';
import { lengthOf, type Span } from './editTools';

// The layout of a timeline editor. Zoom is in pixels per second.

export const VIDEO_ZOOM = { min: 4, max: 70, default: 24 } as const;

const within = (value: number, min: number, max: number) => Math.min(Math.max(value, min), max);

/**
 * NaN would pass through `within` unchanged, so anything not finite gets the default instead.
 */
export const clampVideoZoom = (zoom: number): number =>
  Number.isFinite(zoom) ? within(zoom, VIDEO_ZOOM.min, VIDEO_ZOOM.max) : VIDEO_ZOOM.default;

const FIT_MARGIN = 4;

/**
 * Rounds down so that the clips don't exceed the width: 10 seconds in 300 pixels give 296 / 10, so
 * 29. The lower limit takes precedence, so 1000 seconds in 100 pixels get zoom 4 and don't fit.
 */
export const fitVideoZoom = (duration: number, width: number): number =>
  duration > 0 && width > 0
    ? clampVideoZoom(Math.floor((width - FIT_MARGIN) / duration))
    : VIDEO_ZOOM.default;

export const videoTimeToX = (time: number, zoom: number): number => time * zoom;

export const videoXToTime = (x: number, zoom: number, duration: number): number =>
  zoom > 0 ? clampVideoTime(x / zoom, duration) : 0;

export const videoLanesWidth = (duration: number, zoom: number): number =>
  Math.max(duration, 0) * zoom;

export interface VideoClipBounds {
  left: number;
  width: number;
}

export function videoClipBounds(
  left: number,
  width: number,
  maxX = Number.POSITIVE_INFINITY,
): VideoClipBounds {
  const start = Math.min(Math.max(0, left), maxX);
  // Both edges are clamped separately, so a clip that sticks out is cut off, not moved. One
  // entirely outside gets length 0.
  const length = Math.min(Math.max(start, left + width), maxX) - start;
  // At most an eighth per side, so that short clips stay visible: 4 pixels shrink to 3, not to 2.
  const inset = Math.min(1, length / 8);
  return { left: start + inset, width: length - 2 * inset };
}

const MARKER_WIDTH = 64;

/** The horizontal bounds of transition markers. They get narrower if they are close together. */
export function videoTransitionBounds(
  items: readonly { left: number }[],
  maxX = Number.POSITIVE_INFINITY,
  markerWidth = MARKER_WIDTH,
): VideoClipBounds[] {
  const sorted = [...items.entries()].sort(([, a], [, b]) => a.left - b.left);
  const bounds: VideoClipBounds[] = [];
  sorted.forEach(([index, { left }], position) => {
    const previous = sorted[position - 1]?.[1].left ?? Number.NEGATIVE_INFINITY;
    const next = sorted[position + 1]?.[1].left ?? Number.POSITIVE_INFINITY;
    // Half of the width lies on either side, so neighbours can touch but not overlap. Markers at
    // the same place get width 0.
    const width = Math.min(markerWidth, left - previous, next - left);
    bounds[index] = videoClipBounds(left - width / 2, width, maxX);
  });
  return bounds;
}

/** Distributes the clips of a lane over rows so that none overlap. */
export function videoClipRows(clips: readonly Span[]): { rows: number[]; count: number } {
  const rows: number[] = [];
  const lastClips: Span[] = [];
  // Placing clips by start time makes it enough to compare with the last clip of each row.
  const sorted = [...clips.entries()].sort(([, a], [, b]) => a.start - b.start);
  for (const [index, clip] of sorted) {
    const free = lastClips.findIndex((last) => isFreeAfter(last, clip));
    const row = free < 0 ? lastClips.length : free;
    lastClips[row] = clip;
    rows[index] = row;
  }
  return { rows, count: Math.max(1, lastClips.length) };
}

function isFreeAfter(last: Span, clip: Span): boolean {
  const overlap = last.end - clip.start;
  if (overlap <= 0) return overlap < 0 || lengthOf(last) > 0;
  // The tolerance absorbs rounding errors. The eighths keep it from hiding much of a very short
  // clip: one of 0.002 seconds may overlap by 0.00025 at most.
  return overlap <= Math.min(VIDEO_TIMELINE_TIME_TOLERANCE, lengthOf(last) / 8, lengthOf(clip) / 8);
}

export const VIDEO_LANES = [
  'scenes',
  'transitions',
  'voice',
  'captions',
  'music',
  'soundEffects',
] as const;

export interface VideoLaneItem extends Span, VideoClipBounds {
  lane: (typeof VIDEO_LANES)[number];
  id: string;
  /** The index in the clip's own list. */
  index: number;
}

export function layoutVideoLanes(timeline: VideoTimeline, zoom: number): VideoLaneItem[] {
  const { scenes, transitions, voice, captions, soundEffects = [], music } = timeline;
  const items = (lane: VideoLaneItem['lane'], clips: readonly (Span & { id: string })[]) =>
    clips.map(({ id, start, end }, index) => {
      return { lane, id, index, start, end, left: start * zoom, width: (end - start) * zoom };
    });
  return [
    ...items('scenes', scenes),
    ...items(
      'transitions',
      transitions.map(({ id, at }) => ({ id, start: at, end: at })),
    ),
    ...items('voice', voice),
    ...items('captions', captions),
    ...items('soundEffects', soundEffects),
    ...items('music', music),
  ];
}

export interface VideoRulerTick {
  /** In whole seconds. */
  time: number;
  x: number;
  label: string | null;
  /** Whether there is no room for the label to the right of the tick. */
  labelAtEnd: boolean;
}

const LABEL_STEPS = [1, 2, 5, 10, 15, 30, 60];
const LABEL_SPACING = 48;
const LABEL_WIDTH = 18;

/** One tick per second, with labels where there is room. */
export function videoRulerTicks(
  duration: number,
  zoom: number,
  labelSpacing = LABEL_SPACING,
): VideoRulerTick[] {
  if (!(duration > 0 && zoom > 0)) return [];
  // At zoom 24, labels every second would be 24 pixels apart, so the step becomes 2 with exactly
  // 48.
  const step = LABEL_STEPS.find((seconds) => seconds * zoom >= labelSpacing) ?? 60;
  return Array.from({ length: Math.floor(duration) + 1 }, (_, time) => {
    const x = time * zoom;
    const label = time % step ? null : formatVideoTime(time, 0);
    const isCramped = x + LABEL_WIDTH > duration * zoom;
    return { time, x, label, labelAtEnd: label !== null && time > 0 && isCramped };
  });
}
