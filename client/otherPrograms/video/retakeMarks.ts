import type { VideoScene, VideoSceneReview } from '@wemblix/schema/video';

import { isNearTime, lengthOf, toMilliseconds } from './editTools';

/** A section to record again, relative to the start of its scene. */
interface RetakeMark {
  start: number;
  end: number;
  note: string;
}

/** Undefined without marks. */
export const rangeReview = (ranges: RetakeMark[]): VideoSceneReview | undefined =>
  ranges[0] && { kind: 'retake', note: ranges[0].note, ranges };

/** The marks of a scene. A fully marked scene has one mark for its whole length. */
export function retakeMarks(scene: VideoScene): RetakeMark[] {
  const { review } = scene;
  if (!review) return [];
  const end = toMilliseconds(lengthOf(scene));
  return review.ranges ?? [{ start: 0, end, note: review.note }];
}

/** Merges adjacent marks with the same note into a review. `length` is that of the scene. */
export function joinedReview(marks: RetakeMark[], length: number): VideoSceneReview | undefined {
  const joined: RetakeMark[] = [];
  for (const mark of [...marks].sort((a, b) => a.start - b.start)) {
    const last = joined.at(-1);
    if (last && last.note === mark.note && isNearTime(last.end, mark.start)) last.end = mark.end;
    else joined.push({ ...mark });
  }
  const [first] = joined;
  const isWhole = joined.length === 1 && first?.start === 0 && isNearTime(first.end, length);
  return isWhole ? { kind: 'retake', note: first.note } : rangeReview(joined);
}
