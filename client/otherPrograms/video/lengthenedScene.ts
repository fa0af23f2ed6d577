/*
 * Works out what a scene regains when one of its trimmed edges is moved outwards again.
 * `lengthened` extends the source range and rebuilds the review marks, for which `extendReview`
 * asks `videoTrimRestoreSpan` which section of the earlier timeline comes back. Times in that
 * section are on the clock of `base`, while marks count from the start of their scene, so each
 * step converts between the two.
 */
import {
  VIDEO_TIMELINE_TIME_TOLERANCE as TOLERANCE,
  type VideoScene,
  type VideoSceneReview,
  type VideoTimeline,
} from '@wemblix/schema/video';

import {
  isNearTime,
  LEAST_PIECE,
  lengthOf,
  type Span,
  toMilliseconds,
  withMember,
} from './editTools';
import { joinedReview, retakeMarks } from './retakeMarks';

export type VideoSceneEdge = 'start' | 'end';

/** The seconds that a trim hides. Negative if it restores material. */
export const cutOf = (edge: VideoSceneEdge, delta: number) => (edge === 'start' ? delta : -delta);

/** Extends the scene's source and review marks. `start` and `end` are not changed yet. */
export function lengthened(
  scene: VideoScene,
  edge: VideoSceneEdge,
  delta: number,
  base: VideoTimeline | undefined,
): VideoScene {
  const { source } = scene;
  if (!source) return scene;
  const longer =
    edge === 'start'
      ? { ...source, in: Math.max(0, toMilliseconds(source.in + delta)) }
      : { ...source, out: toMilliseconds(source.in + lengthOf(scene) + delta) };
  // Gets the scene with its old source, since the restored section is measured from the old edge.
  return withMember({ ...scene, source: longer }, 'review', extendReview(scene, base, edge, delta));
}

/** The section of `base` that is restored when an edge moves outwards, or null. */
export function videoTrimRestoreSpan(
  scene: VideoScene,
  edge: VideoSceneEdge,
  delta: number,
  base: VideoTimeline,
): Span | null {
  const sceneId = scene.trim?.[edge]?.sceneId;
  const original = base.scenes.find(({ id }) => id === sceneId);
  if (!scene.source || !original?.source || scene.source.file !== original.source.file) return null;
  // Where the scene's first frame lies in `base`. If the original starts at 10 with `in` 2 and the
  // scene now has `in` 3, that is 11; a start delta of -0.5 then restores 10.5 to 11.
  const sceneStart = toMilliseconds(original.start + scene.source.in - original.source.in);
  const anchor = edge === 'start' ? sceneStart : sceneStart + lengthOf(scene);
  const moved = toMilliseconds(anchor + delta);
  const start = Math.min(anchor, moved);
  const end = Math.max(anchor, moved);
  const span = {
    start: isNearTime(start, original.start) ? original.start : start,
    end: isNearTime(end, original.end) ? original.end : end,
  };
  const isInside = span.start >= original.start - TOLERANCE && span.end <= original.end + TOLERANCE;
  return cutOf(edge, delta) < 0 && lengthOf(span) > 0 && isInside ? span : null;
}

/** Shifts the scene's marks and adds those of `base` in the restored section. */
function extendReview(
  scene: VideoScene,
  base: VideoTimeline | undefined,
  edge: VideoSceneEdge,
  delta: number,
): VideoSceneReview | undefined {
  const length = toMilliseconds(lengthOf(scene));
  const added = Math.abs(delta);
  // Material added in front pushes the existing marks back; material added at the end doesn't.
  const shift = edge === 'start' ? added : 0;
  const marks = retakeMarks(scene).map((mark) => ({
    ...mark,
    start: toMilliseconds(mark.start + shift),
    end: toMilliseconds(mark.end + shift),
  }));
  const span = base && videoTrimRestoreSpan(scene, edge, delta, base);
  const original = base?.scenes.find(({ id }) => id === scene.trim?.[edge]?.sceneId);
  if (span && original) {
    // Moves times of `base` into the longer scene: restored material starts at 0 or at the old
    // end. With a span from 10.5 at the start edge, a mark at 10.6 lands at 0.1.
    const place = (edge === 'start' ? 0 : length) - span.start;
    for (const mark of retakeMarks(original)) {
      const start = Math.max(span.start, toMilliseconds(original.start + mark.start));
      const end = Math.min(span.end, toMilliseconds(original.start + mark.end));
      if (end - start > LEAST_PIECE)
        marks.push({
          ...mark,
          start: toMilliseconds(start + place),
          end: toMilliseconds(end + place),
        });
    }
  }
  return joinedReview(marks, toMilliseconds(length + added));
}
