import {
  parseVideoTimeline,
  VIDEO_TIMELINE_TIME_TOLERANCE as TOLERANCE,
  type VideoCaption,
  type VideoScene,
  type VideoTimeline,
  type VideoTransition,
} from '@wemblix/schema/video';

import {
  isNearTime,
  isSameTime,
  lengthOf,
  ROUNDING_SLACK,
  type Span,
  toMilliseconds,
  withMember,
} from './editTools';
import { rangeReview } from './retakeMarks';

/**
 * The last step of every edit. Rounding can shift edges by up to a millisecond, so adjacent scenes
 * are aligned, clips are cut to the duration, and empty ones are removed. Returns null if the
 * result is invalid, for example if it exceeds a limit.
 */
export function normalizedTimeline(
  before: VideoTimeline,
  after: VideoTimeline | null,
): VideoTimeline | null {
  if (!after || after === before) return after;
  const timeline = withAlignedEdges(after);
  return parseVideoTimeline(timeline).ok ? timeline : null;
}

function withAlignedEdges(timeline: VideoTimeline): VideoTimeline {
  const scenes = alignedScenes(timeline.scenes);
  const end = scenes.at(-1)?.end ?? 0;
  const duration = isSameTime(timeline.duration, end) ? timeline.duration : end;
  const inside = <C extends Span>(clips: readonly C[]) =>
    clips.flatMap((clip) => cutTo(clip, duration));
  const { sceneLayers, supportClips, soundEffects, focus } = timeline;
  const layers = sceneLayers && alignedLanes(inside(sceneLayers)).map(withReviewInside);
  return {
    ...timeline,
    scenes,
    duration,
    transitions: alignedTransitions(timeline.transitions, scenes),
    voice: inside(timeline.voice),
    captions: inside(timeline.captions).map(withWordsInside),
    music: inside(timeline.music),
    ...(layers && { sceneLayers: layers }),
    ...(supportClips && { supportClips: alignedLanes(inside(supportClips), layers) }),
    ...(soundEffects && { soundEffects: inside(soundEffects) }),
    ...(focus && { focus: isJustOver(focus.at, duration) ? { ...focus, at: duration } : focus }),
  };
}

/** Cuts off a rounding error outside the video. Returns an empty array if nothing is left. */
function cutTo<C extends Span>(clip: C, latest: number): C[] {
  const start = isJustOver(0, clip.start, 0) ? 0 : clip.start;
  const end = isJustOver(clip.end, latest) ? latest : clip.end;
  if (end <= start) return [];
  return [start === clip.start && end === clip.end ? clip : { ...clip, start, end }];
}

/** Aligns each scene's start with the end of the previous one. */
function alignedScenes(scenes: readonly VideoScene[]): VideoScene[] {
  let end = 0;
  return scenes.flatMap((scene) => {
    const isOff = !isSameTime(scene.start, end) && isNearTime(scene.start, end);
    const aligned = isOff ? { ...scene, start: end } : scene;
    if (aligned.end <= aligned.start) return [];
    end = aligned.end;
    return withReviewInside(aligned);
  });
}

/** Cuts marks to the length of their scene. */
function withReviewInside<S extends VideoScene>(scene: S): S {
  const { review } = scene;
  const length = lengthOf(scene);
  if (!review?.ranges?.some(({ end }) => end > length + TOLERANCE)) return scene;
  const ranges = review.ranges.flatMap((range) => cutTo(range, length));
  return withMember<S, 'review'>(scene, 'review', rangeReview(ranges));
}

interface LaneClip extends Span {
  layer?: number;
}

/** Removes tiny overlaps between clips of a lane, and with scenes on the same layer. */
function alignedLanes<C extends LaneClip>(
  clips: readonly C[],
  scenes: readonly LaneClip[] = [],
): C[] {
  const lastEnds = new Map<number, number>();
  return clips.flatMap((clip) => {
    const lane = clip.layer ?? 0;
    const obstacles = scenes.filter(({ layer }) => layer === clip.layer);
    const earliest = [lastEnds.get(lane) ?? 0, ...obstacles.map(({ end }) => end)].find((end) =>
      isJustOver(end, clip.start),
    );
    const latest = obstacles.find(({ start }) => isJustOver(clip.end, start))?.start;
    const aligned =
      earliest === undefined && latest === undefined
        ? clip
        : { ...clip, start: earliest ?? clip.start, end: latest ?? clip.end };
    if (aligned.end <= aligned.start) return [];
    lastEnds.set(lane, aligned.end);
    return [aligned];
  });
}

const isJustOver = (time: number, limit: number, tolerance: number = TOLERANCE) =>
  time > limit + tolerance && time <= limit + ROUNDING_SLACK;

/** Removes tiny overlaps between words, and cuts them to their caption. */
function withWordsInside(caption: VideoCaption): VideoCaption {
  if (!caption.words?.length) return caption;
  let earliest = caption.start;
  const words = caption.words.flatMap((word) => {
    const start = isJustOver(earliest, word.start) ? earliest : word.start;
    const end = isJustOver(word.end, caption.end) ? caption.end : word.end;
    if (end <= start) return [];
    earliest = end;
    return { ...word, start, end };
  });
  return { ...caption, words };
}

/** Limits a duration, preferably to whole milliseconds. */
export const fittedDuration = (duration: number, ...limits: number[]): number => {
  const limit = Math.min(...limits);
  if (duration <= limit) return duration;
  return Math.min(toMilliseconds(limit) || limit, limit);
};

/** The two scenes that are adjacent at `at`. */
export function sceneBoundary(
  scenes: readonly VideoScene[],
  at: number,
): [VideoScene, VideoScene] | undefined {
  const exact = scenes.findIndex(({ end }) => isSameTime(end, at));
  const index = exact < 0 ? scenes.findIndex(({ end }) => isNearTime(end, at)) : exact;
  const [scene, next] = [scenes[index], scenes[index + 1]];
  return scene && next && [scene, next];
}

/** Keeps at most one transition per scene boundary, no longer than either scene. */
function alignedTransitions(
  transitions: readonly VideoTransition[],
  scenes: readonly VideoScene[],
): VideoTransition[] {
  const taken = new Set<VideoScene>();
  return transitions.flatMap((transition) => {
    const boundary = sceneBoundary(scenes, transition.at);
    if (!boundary || taken.has(boundary[0])) return [];
    const [scene, next] = boundary;
    taken.add(scene);
    const at = isSameTime(scene.end, transition.at) ? transition.at : scene.end;
    const aligned = at === transition.at ? transition : { ...transition, at };
    if (aligned.kind === 'cut' || !aligned.duration) return [aligned];
    const duration = fittedDuration(aligned.duration, lengthOf(scene), lengthOf(next));
    return [duration === aligned.duration ? aligned : { ...aligned, duration }];
  });
}
