/*
 * Sets retake marks on main scenes, carries out the decision about them, and checks whether a
 * range can be skipped. Marks are stored in the scene's review, in times relative to the start of
 * the scene. A mark over the whole scene is stored as a review without `ranges`, so both forms
 * have to be handled. Edits are passed to `normalizedTimeline` together with the timeline they
 * started from, and null stands for a refused request.
 */
import {
  VIDEO_TIMELINE_LIMITS,
  type VideoScene,
  type VideoSceneReview,
  type VideoTimeline,
} from '@wemblix/schema/video';

import { lengthOf, toMilliseconds, withMember } from './editTools';
import { normalizedTimeline } from './normalizedTimeline';
import { removePart } from './removePart';
import { rangeReview } from './retakeMarks';
import { keepVideoScene } from './scenePieces';

const MAX_MARKS = 100;

/**
 * The scene is found by reference, so it must be the object from this timeline. An equal copy
 * would change nothing.
 */
const withReview = (
  timeline: VideoTimeline,
  scene: VideoScene,
  review: VideoSceneReview | undefined,
): VideoTimeline => ({
  ...timeline,
  scenes: timeline.scenes.map((other) =>
    other === scene ? withMember(scene, 'review', review) : other,
  ),
});

/** Marks a section for a retake. Returns null if it is invalid. */
export function markVideoRetake(
  timeline: VideoTimeline,
  sceneId: string,
  start: number,
  end: number,
  note: string,
): VideoTimeline | null {
  const scene = timeline.scenes.find(({ id }) => id === sceneId);
  const isNote = note.trim() !== '' && note.length <= VIDEO_TIMELINE_LIMITS.string;
  if (!scene || !isNote || !Number.isFinite(start) || !Number.isFinite(end)) return null;
  // Rounded like the mark below, so that a mark up to the very end isn't refused because of a
  // floating-point remainder.
  const length = toMilliseconds(lengthOf(scene));
  const mark = {
    start: toMilliseconds(start - scene.start),
    end: toMilliseconds(end - scene.start),
    note,
  };
  if (mark.start < 0 || mark.end > length || mark.start >= mark.end) return null;

  // A review of the whole scene has no ranges, so it counts as no marks here and a new mark
  // replaces it.
  const marks = scene.review?.ranges ?? [];
  // Marking the same section again returns the timeline itself, with the earlier note.
  if (marks.some((other) => other.start === mark.start && other.end === mark.end)) return timeline;
  // Marks may touch: 0 to 2 and 2 to 4 don't overlap.
  const overlapsOther = marks.some((other) => mark.start < other.end && other.start < mark.end);
  if (overlapsOther || marks.length >= MAX_MARKS) return null;
  const isWhole = mark.start === 0 && mark.end === length;
  const review: VideoSceneReview | undefined = isWhole
    ? { kind: 'retake', note }
    : rangeReview([...marks, mark].sort((a, b) => a.start - b.start));
  return normalizedTimeline(timeline, withReview(timeline, scene, review));
}

/** Cuts out a marked section, or keeps it and removes the mark. Times are relative to the scene. */
export function decideVideoRetake(
  timeline: VideoTimeline,
  sceneId: string,
  start: number,
  end: number,
  remove: boolean,
): VideoTimeline | null {
  const scene = timeline.scenes.find(({ id }) => id === sceneId);
  if (!scene?.review) return null;
  const { ranges } = scene.review;
  if (!ranges) {
    // The only section of a fully marked scene runs from 0 to its rounded length, as `retakeMarks`
    // reports it.
    if (start !== 0 || end !== toMilliseconds(lengthOf(scene))) return null;
    return remove
      ? normalizedTimeline(timeline, removePart(timeline, scene, scene.start, scene.end))
      : keepVideoScene(timeline, sceneId);
  }
  // The comparison is exact, so the times must be passed as they are stored.
  const mark = ranges.find((range) => range.start === start && range.end === end);
  if (!mark) return null;
  if (!remove) {
    const others = ranges.filter((range) => range !== mark);
    return normalizedTimeline(timeline, withReview(timeline, scene, rangeReview(others)));
  }
  const from = toMilliseconds(scene.start + start);
  return normalizedTimeline(
    timeline,
    removePart(timeline, scene, from, toMilliseconds(scene.start + end)),
  );
}

/** Skipping must not cut off a transition, or a caption that differs from `base`. */
export function canSkipVideoRange(
  { transitions, captions }: Pick<VideoTimeline, 'transitions' | 'captions'>,
  base: Pick<VideoTimeline, 'captions'>,
  from: number,
  to: number,
  ignoreCaptions = false,
): boolean {
  // A transition takes up its duration on both sides of `at`. With `at` 10 and duration 1, a range
  // from 5 to 9 is allowed, but one from 5 to 9.5 is not.
  const cutsTransition = transitions.some(
    ({ kind, at, duration = 0 }) =>
      kind !== 'cut' && duration > 0 && at - duration < to && from < at + duration,
  );
  if (cutsTransition) return false;
  // Captions wholly inside or outside the range don't matter. One that is cut must have the same
  // id and text in `base`, while its times may differ.
  return (
    ignoreCaptions ||
    captions
      .filter(({ start, end }) => start < to && from < end && !(start >= from && end <= to))
      .every(({ id, text }) =>
        base.captions.some((other) => other.id === id && other.text === text),
      )
  );
}
