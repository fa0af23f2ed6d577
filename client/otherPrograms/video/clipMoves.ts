/*
 * Computes the timeline that results from dragging one clip, with a separate mover for each kind
 * of lane. The movers here leave the given timeline unaltered: they return a new one, the same
 * object if nothing changes, or null if the clip is unknown or has no room. The result then goes
 * through `normalizedTimeline`. Transitions snap to scene boundaries, while support clips need
 * free space on their layer, which an insertion makes by shifting neighbours.
 */
import type {
  VideoClipMove,
  VideoSupportClip,
  VideoTimeline,
  VideoTransition,
} from '@wemblix/schema/video';

import {
  byStart,
  fittedStart,
  isSameTime,
  lengthOf,
  overlaps,
  type Span,
  toNineDecimals,
  without,
} from './editTools';
import { normalizedTimeline } from './normalizedTimeline';
import { movedScene } from './sceneMoves';
import { shiftedSpeech } from './speech';

/** Returns the same timeline if nothing changes, and null if the clip can't be moved there. */
export function moveVideoClip(timeline: VideoTimeline, move: VideoClipMove): VideoTimeline | null {
  return normalizedTimeline(timeline, movedClip(timeline, move));
}

function movedClip(timeline: VideoTimeline, move: VideoClipMove): VideoTimeline | null {
  switch (move.lane) {
    case 'supportClips':
      return 'mode' in move ? insertedSupport(timeline, move) : movedSupport(timeline, move);
    case 'scenes':
    case 'sceneLayers':
      return movedScene(timeline, move);
    case 'transitions':
      return movedTransition(timeline, move);
    default:
      return movedItem(timeline, move.lane, move);
  }
}

interface NewStart {
  clipId: string;
  start: number;
}

function movedItem(
  timeline: VideoTimeline,
  lane: 'voice' | 'captions' | 'music' | 'soundEffects',
  { clipId, start }: NewStart,
): VideoTimeline | null {
  const clips: (Span & { id: string; sceneId?: string })[] = timeline[lane] ?? [];
  const item = clips.find(({ id }) => id === clipId);
  if (!item) return null;
  // The start is limited first, so dragging a 4 s item to 8 in a 10 s video gives 6. If it is
  // there already, the delta is 0 and the same timeline is returned.
  const newStart = fittedStart(item, start, timeline.duration);
  const delta = toNineDecimals(newStart - item.start);
  if (delta === 0) return timeline;
  // A manually moved item no longer belongs to its scene.
  const moved = without(shiftedSpeech(item, delta), 'sceneId');
  // `map` creates a new array, so sorting it leaves the given timeline untouched.
  const replaced = clips.map((clip) => (clip === item ? moved : clip)).sort(byStart);
  return { ...timeline, [lane]: replaced };
}

/** The scene boundary at which a transition snaps when it is dropped at `time`. */
export function moveVideoTransitionBoundary(
  { scenes, transitions }: Pick<VideoTimeline, 'scenes' | 'transitions'>,
  transitionId: string,
  time: number,
): number | null {
  const transition = transitions.find(({ id }) => id === transitionId);
  const { duration, kind } = transition ?? {};
  if (!duration || kind === 'cut') return null;
  const isTaken = (at: number) =>
    transitions.some(
      (other) => other !== transition && other.kind !== 'cut' && isSameTime(other.at, at),
    );
  // The end of the last scene is left out, since no scene follows it. Both neighbours must be as
  // long as the transition: between scenes of 5 s and 0.8 s, one of 1 s doesn't fit.
  const free = scenes.slice(0, -1).filter((scene, index) => {
    const next = scenes[index + 1];
    const shorter = Math.min(lengthOf(scene), next ? lengthOf(next) : 0);
    return (shorter >= duration || isSameTime(shorter, duration)) && !isTaken(scene.end);
  });
  // On a tie the boundary found first stays: with ends at 4 and 8, a drop at 6 gives 4.
  return free.reduce<number | null>(
    (nearest, { end }) =>
      nearest !== null && Math.abs(nearest - time) <= Math.abs(end - time) ? nearest : end,
    null,
  );
}

function movedTransition(
  timeline: VideoTimeline,
  { clipId, start }: NewStart,
): VideoTimeline | null {
  const at = moveVideoTransitionBoundary(timeline, clipId, start);
  if (at === null) return null;
  const isMoved = ({ id }: VideoTransition) => id === clipId;
  if (timeline.transitions.some((other) => isMoved(other) && isSameTime(other.at, at)))
    return timeline;
  // A cut doesn't block a boundary in `isTaken`, so one at the new place is dropped in favour of
  // the moved transition.
  const transitions = timeline.transitions
    .filter((other) => isMoved(other) || other.kind !== 'cut' || !isSameTime(other.at, at))
    .map((other) => (isMoved(other) ? { ...other, at } : other));
  return { ...timeline, transitions };
}

/** Moves a support clip to another time or layer. Layer 0 is the separate support lane. */
function placedSupport(clip: VideoSupportClip, start: number, layer: number): VideoSupportClip {
  // Callers compare identity to detect that nothing changed, so an unmoved clip must be returned
  // as the same object.
  if (start === clip.start && layer === (clip.layer ?? 0)) return clip;
  // The rendered preview no longer matches.
  const moved = shiftedSpeech(without(clip, 'bakedIn', 'layer'), start - clip.start);
  return layer ? { ...moved, layer } : moved;
}

function movedSupport(
  timeline: VideoTimeline,
  { clipId, start, layer }: NewStart & { layer?: number },
): VideoTimeline | null {
  const { supportClips = [], sceneLayers = [], duration } = timeline;
  const clip = supportClips.find(({ id }) => id === clipId);
  if (!clip) return null;
  const newLayer = layer ?? clip.layer ?? 0;
  const newStart = fittedStart(clip, start, duration);
  const placed = placedSupport(clip, newStart, newLayer);
  if (placed === clip) return timeline;
  // Scene layers share layer numbers with support clips. Unlike an insertion, a plain move doesn't
  // push others aside, so an overlap on the new layer refuses it.
  const obstacles = [...supportClips.filter((other) => other !== clip), ...sceneLayers];
  if (obstacles.some((other) => (other.layer ?? 0) === newLayer && overlaps(other, placed)))
    return null;
  return withSupport(timeline, [placed]);
}

const withSupport = (timeline: VideoTimeline, placed: VideoSupportClip[]): VideoTimeline => {
  const changed = new Map(placed.map((clip) => [clip.id, clip]));
  const clips = (timeline.supportClips ?? []).map((clip) => changed.get(clip.id) ?? clip);
  return { ...timeline, supportClips: clips.sort(byStart) };
};

/** Inserts a support clip next to another and shifts the clips around it to make room. */
function insertedSupport(
  timeline: VideoTimeline,
  { clipId, targetId, side }: { clipId: string; targetId: string; side: 'before' | 'after' },
): VideoTimeline | null {
  const { supportClips = [], sceneLayers = [], duration } = timeline;
  const clip = supportClips.find(({ id }) => id === clipId);
  const target = supportClips.find(({ id }) => id === targetId);
  if (!clip || !target) return null;
  if (clip === target) return timeline;
  const layer = target.layer ?? 0;

  // Scene layers on this layer stay put and bound the gap around the target. Just the clips inside
  // that gap may shift.
  const walls = sceneLayers.filter((scene) => scene.layer === layer);
  const isBefore = (time: number, other: number) => time <= other || isSameTime(time, other);
  const from = Math.max(
    0,
    ...walls.filter(({ end }) => isBefore(end, target.start)).map(({ end }) => end),
  );
  const to = Math.min(
    duration,
    ...walls.filter(({ start }) => isBefore(target.end, start)).map(({ start }) => start),
  );

  const row = supportClips
    .filter((other) => other !== clip && (other.layer ?? 0) === layer)
    .filter(({ start, end }) => isBefore(from, start) && isBefore(end, to))
    .sort(byStart);
  row.splice(row.indexOf(target) + (side === 'after' ? 1 : 0), 0, clip);
  const lengths = row.map((other) => toNineDecimals(lengthOf(other)));
  const total = lengths.reduce((sum, length) => sum + length, 0);
  // Without this check, the second pass below could push clips to before `from`.
  if (toNineDecimals(total) > toNineDecimals(to - from)) return null;

  const wanted = side === 'after' ? target.end : toNineDecimals(target.start - lengthOf(clip));
  let cursor = from;
  // First pass, left to right: a clip keeps its start unless the previous one ends later. With a
  // gap from 0 to 10, clips at 1–4 and 5–9, and a 2 s clip inserted after the second, the starts
  // are 1, 5 and 9, so the last clip ends at 11.
  const starts = row.map((other, index) => {
    const start = Math.max(cursor, other === clip ? wanted : other.start);
    cursor = toNineDecimals(start + (lengths[index] ?? 0));
    return start;
  });
  // Second pass, right to left: clips that reach past `to` are pulled back, and they push back
  // those before them. In the example the starts become 8, 4 and 1, from last to first.
  cursor = to;
  for (let index = row.length - 1; index >= 0; index--) {
    cursor = Math.min(starts[index] ?? 0, toNineDecimals(cursor - (lengths[index] ?? 0)));
    starts[index] = cursor;
  }
  const placed = row.map((other, index) => placedSupport(other, starts[index] ?? 0, layer));
  return placed.every((other, index) => other === row[index])
    ? timeline
    : withSupport(timeline, placed);
}
