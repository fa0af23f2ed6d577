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
 * The last step of every edit. Roundings move edges by up to a millisecond against each other: scenes
 * meet again, clips end with the video, and what is left without length goes. Null when the result
 * could not be read again, as when an edit outgrows a limit.
 */
export function settled(before: VideoTimeline, after: VideoTimeline | null): VideoTimeline | null {
  if (!after || after === before) return after;
  const timeline = withEdgesMet(after);
  return parseVideoTimeline(timeline).ok ? timeline : null;
}

function withEdgesMet(timeline: VideoTimeline): VideoTimeline {
  const scenes = metScenes(timeline.scenes);
  const end = scenes.at(-1)?.end ?? 0;
  const duration = isSameTime(timeline.duration, end) ? timeline.duration : end;
  const inside = <C extends Span>(clips: readonly C[]) =>
    clips.flatMap((clip) => cutTo(clip, duration));
  const { sceneLayers, supportClips, soundEffects, focus } = timeline;
  const layers = sceneLayers && metLanes(inside(sceneLayers)).map(withReviewInside);
  return {
    ...timeline,
    scenes,
    duration,
    transitions: metTransitions(timeline.transitions, scenes),
    voice: inside(timeline.voice),
    captions: inside(timeline.captions).map(withWordsInside),
    music: inside(timeline.music),
    ...(layers && { sceneLayers: layers }),
    ...(supportClips && { supportClips: metLanes(inside(supportClips), layers) }),
    ...(soundEffects && { soundEffects: inside(soundEffects) }),
    ...(focus && { focus: isJustOver(focus.at, duration) ? { ...focus, at: duration } : focus }),
  };
}

/** A clip without what a rounding left outside; nothing when it has no length. */
function cutTo<C extends Span>(clip: C, latest: number): C[] {
  const start = isJustOver(0, clip.start, 0) ? 0 : clip.start;
  const end = isJustOver(clip.end, latest) ? latest : clip.end;
  if (end <= start) return [];
  return [start === clip.start && end === clip.end ? clip : { ...clip, start, end }];
}

/** Each scene starts where the one before it ends. */
function metScenes(scenes: readonly VideoScene[]): VideoScene[] {
  let end = 0;
  return scenes.flatMap((scene) => {
    const isOff = !isSameTime(scene.start, end) && isNearTime(scene.start, end);
    const met = isOff ? { ...scene, start: end } : scene;
    if (met.end <= met.start) return [];
    end = met.end;
    return withReviewInside(met);
  });
}

/** Marks end with their scene. */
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

/** Clips of a lane follow one another, and make room for the scenes on their layer. */
function metLanes<C extends LaneClip>(clips: readonly C[], scenes: readonly LaneClip[] = []): C[] {
  const lastEnds = new Map<number, number>();
  return clips.flatMap((clip) => {
    const lane = clip.layer ?? 0;
    const obstacles = scenes.filter(({ layer }) => layer === clip.layer);
    const earliest = [lastEnds.get(lane) ?? 0, ...obstacles.map(({ end }) => end)].find((end) =>
      isJustOver(end, clip.start),
    );
    const latest = obstacles.find(({ start }) => isJustOver(clip.end, start))?.start;
    const met =
      earliest === undefined && latest === undefined
        ? clip
        : { ...clip, start: earliest ?? clip.start, end: latest ?? clip.end };
    if (met.end <= met.start) return [];
    lastEnds.set(lane, met.end);
    return [met];
  });
}

const isJustOver = (time: number, limit: number, tolerance: number = TOLERANCE) =>
  time > limit + tolerance && time <= limit + ROUNDING_SLACK;

/** Words lie inside their caption, one after the other. */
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

/** A length that fits, in whole milliseconds where it can be. */
export const fittedDuration = (duration: number, ...limits: number[]): number => {
  const limit = Math.min(...limits);
  if (duration <= limit) return duration;
  return Math.min(toMilliseconds(limit) || limit, limit);
};

/** The scenes that meet at a time. */
export function sceneBoundary(
  scenes: readonly VideoScene[],
  at: number,
): [VideoScene, VideoScene] | undefined {
  const exact = scenes.findIndex(({ end }) => isSameTime(end, at));
  const index = exact < 0 ? scenes.findIndex(({ end }) => isNearTime(end, at)) : exact;
  const [scene, next] = [scenes[index], scenes[index + 1]];
  return scene && next && [scene, next];
}

/** Transitions stand where two scenes meet, one at most, no longer than either of them. */
function metTransitions(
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
    const met = at === transition.at ? transition : { ...transition, at };
    if (met.kind === 'cut' || !met.duration) return [met];
    const duration = fittedDuration(met.duration, lengthOf(scene), lengthOf(next));
    return [duration === met.duration ? met : { ...met, duration }];
  });
}
