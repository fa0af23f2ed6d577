/*
 * Checks the rules that no single member can check alone, because they compare times of scenes,
 * layers, clips, transitions and audio with each other and with the duration. timelineRules runs
 * the checks one after another on the same timeline, and each reports through the shared refuse
 * callback instead of stopping, so one pass can collect issues from several tracks. Comparisons
 * between times allow for TOLERANCE, which absorbs small rounding differences. The members have
 * the right types here, but their values may already have been refused.
 */
import { rules } from '../shared/fields';
import { VIDEO_TIMELINE_TIME_TOLERANCE as TOLERANCE } from './limits';
import type {
  VideoLayerScene,
  VideoScene,
  VideoSupportClip,
  VideoTransition,
} from './pictureTrack';
import { show, timeText } from './refusals';

interface Span {
  start: number;
  end: number;
}

/** Members with interdependent times. */
interface TimedTracks {
  duration: number;
  scenes: VideoScene[];
  sceneLayers?: VideoLayerScene[];
  supportClips?: VideoSupportClip[];
  transitions: VideoTransition[];
  voice: Span[];
  captions: Span[];
  music: Span[];
  soundEffects?: Span[];
  focus?: { at: number };
}

/**
 * The path must begin with a member of TimedTracks, so a misspelled track name fails to compile.
 */
type Refuse = (message: string, ...path: [keyof TimedTracks, ...(string | number)[]]) => void;

const isLater = (time: number, other: number) => time > other + TOLERANCE;
const isSameTime = (time: number, other: number) => Math.abs(time - other) <= TOLERANCE;
/**
 * Ranges that merely touch don't overlap, nor do those that share no more than the tolerance. A
 * scene from 1.9996 and a clip ending at 2 are accepted together, but a scene from 1.999 is not.
 */
const overlap = (a: Span, b: Span) => a.start < b.end - TOLERANCE && b.start < a.end - TOLERANCE;

/** Validates the times of scenes, layers, transitions and audio. @internal */
export const timelineRules = <T extends TimedTracks>() =>
  rules<T>((timeline, refuse) => {
    const refuseAt = refuse as Refuse;
    checkLayerScenes(timeline, refuseAt);
    checkSupportClips(timeline, refuseAt);
    checkScenes(timeline, refuseAt);
    checkTransitions(timeline, refuseAt);
    checkEnds(timeline, refuseAt);
  });

function checkLayerScenes({ scenes, sceneLayers = [], duration }: TimedTracks, refuse: Refuse) {
  // uniqueIds has compared ids only within each list, so a clash between the main track and a
  // layer has to be found here.
  const mainIds = new Set(scenes.map(({ id }) => id));
  // Layers can be interleaved in the list, so the end of the preceding scene is kept per layer.
  // Within a layer the scenes must be listed in order of time.
  const lastEnds = new Map<number, number>();
  sceneLayers.forEach(({ id, start, end, layer }, index) => {
    if (mainIds.has(id)) refuse('must be unique across scene tracks', 'sceneLayers', index, 'id');
    if (isLater(end, duration)) refuse('must lie inside the timeline', 'sceneLayers', index, 'end');
    // The default of 0 also refuses a first scene that starts before the video.
    if (isLater(lastEnds.get(layer) ?? 0, start))
      refuse('must follow the previous scene on its layer', 'sceneLayers', index, 'start');
    lastEnds.set(layer, end);
  });
}

function checkSupportClips(
  { supportClips = [], sceneLayers = [], duration }: TimedTracks,
  refuse: Refuse,
) {
  const lastEnds = new Map<number, number>();
  supportClips.forEach((clip, index) => {
    // Clips without a layer share lane 0 and must follow each other there.
    const lane = clip.layer ?? 0;
    if (isLater(clip.end, duration))
      refuse('must lie inside the timeline', 'supportClips', index, 'end');
    if (isLater(lastEnds.get(lane) ?? 0, clip.start))
      refuse('must follow the previous support clip', 'supportClips', index, 'start');
    lastEnds.set(lane, clip.end);
    // Uses clip.layer rather than lane, so a clip without a layer is never compared with layer
    // scenes.
    if (sceneLayers.some((scene) => scene.layer === clip.layer && overlap(scene, clip)))
      refuse('must not overlap a scene on its layer', 'supportClips', index, 'start');
  });
}

/** Scenes of the main track must be adjacent and cover the whole video. */
function checkScenes({ scenes, duration }: TimedTracks, refuse: Refuse) {
  const [first] = scenes;
  const last = scenes.at(-1);
  // Without scenes there is nothing to cover, so only a duration of 0 is accepted, and the checks
  // below would have no first or last scene.
  if (!first || !last) {
    if (duration > TOLERANCE)
      refuse(`must be 0 when there are no scenes, got ${show(duration)}`, 'duration');
    return;
  }
  if (!isSameTime(first.start, 0))
    refuse(`must be 0, got ${show(first.start)}`, 'scenes', 0, 'start');
  scenes.forEach(({ end }, index) => {
    const next = scenes[index + 1];
    // Refuses gaps and overlaps alike, and reports them at the end of the earlier scene.
    if (next && !isSameTime(end, next.start))
      refuse(
        `must equal scenes[${index + 1}].start (${timeText(next.start)}), got ${show(end)}`,
        'scenes',
        index,
        'end',
      );
  });
  if (!isSameTime(last.end, duration))
    refuse(
      `must equal scenes[${scenes.length - 1}].end (${timeText(last.end)}), got ${show(duration)}`,
      'duration',
    );
}

interface Boundary {
  time: number;
  /** Duration of the shorter adjacent scene. */
  limit: number;
  /** Index of the transition at this position. */
  taken?: number;
}

function boundariesOf(scenes: readonly VideoScene[]): Boundary[] {
  return scenes.flatMap((scene, index) => {
    const next = scenes[index + 1];
    if (!next || !isSameTime(scene.end, next.start)) return [];
    // For scenes 0–2 and 2–5 this gives time 2 and limit 2, the smaller of 2 and 3.
    return { time: scene.end, limit: Math.min(scene.end - scene.start, next.end - next.start) };
  });
}

const MAX_NAMED_BOUNDARIES = 8;

function noBoundary(boundaries: readonly Boundary[], at: number): string {
  const rule = 'must be the time of a boundary between two scenes';
  if (!boundaries.length) return `${rule}, but the timeline has no boundaries yet; got ${show(at)}`;
  const times = boundaries.slice(0, MAX_NAMED_BOUNDARIES).map(({ time }) => timeText(time));
  if (boundaries.length > MAX_NAMED_BOUNDARIES) times.push('...');
  return `${rule} (${times.join(', ')}), got ${show(at)}`;
}

function checkTransitions({ scenes, transitions }: TimedTracks, refuse: Refuse) {
  // Built anew for each check, because the loop below records in taken which transition holds a
  // boundary.
  const boundaries = boundariesOf(scenes);
  transitions.forEach(({ at, kind, duration }, index) => {
    const boundary = boundaries.find(({ time }) => isSameTime(time, at));
    // taken is compared with undefined because transition 0 is a valid holder.
    if (!boundary) refuse(noBoundary(boundaries, at), 'transitions', index, 'at');
    else if (boundary.taken === undefined) boundary.taken = index;
    else
      refuse(
        `only one transition per boundary; transitions[${boundary.taken}] is already at ${timeText(at)}`,
        'transitions',
        index,
        'at',
      );

    // A cut needs no duration, but its position has been checked above like that of the other
    // kinds.
    if (kind === 'cut') return;
    // A transition can be refused for both its position and its duration. The upper limit applies
    // only when a boundary was found, since it comes from the adjacent scenes.
    const refuseDuration = (message: string) => refuse(message, 'transitions', index, 'duration');
    if (duration === undefined) refuseDuration(`is required for ${kind} (seconds, greater than 0)`);
    else if (duration <= 0)
      refuseDuration(`must be a number greater than 0, got ${show(duration)}`);
    else if (boundary && isLater(duration, boundary.limit))
      refuseDuration(
        `must be at most ${timeText(boundary.limit)} (the shorter neighbouring scene), got ${show(duration)}`,
      );
  });
}

function checkEnds(timeline: TimedTracks, refuse: Refuse) {
  const { duration, focus } = timeline;
  const tooLate = (time: number) =>
    `must be at most the video duration (${timeText(duration)}), got ${show(time)}`;
  for (const lane of ['voice', 'captions', 'music', 'soundEffects'] as const)
    timeline[lane]?.forEach(({ end }, index) => {
      if (isLater(end, duration)) refuse(tooLate(end), lane, index, 'end');
    });
  // A focus exactly at the end of the video is accepted.
  if (focus && isLater(focus.at, duration)) refuse(tooLate(focus.at), 'focus', 'at');
}
