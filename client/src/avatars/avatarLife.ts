import { isRunWorking } from '../runs/runStatus';
import {
  AVATAR_BRIDGE,
  AVATAR_CLIP_POOLS,
  AVATAR_REST_POSE,
  type AvatarPose,
  avatarClip,
  avatarClipPose,
  avatarEase,
} from './avatarClips';

/** What a bot is doing, as far as a plain avatar shows it; thinking turns it into typing dots. */
export type AvatarLifeState = 'idle' | 'working' | 'thinking';

/**
 * still: stands at rest, at no cost. parked: the clock runs, but only blinks show.
 * running: moves.
 */
export type AvatarClockState = 'still' | 'parked' | 'running';

/**
 * How much an avatar may move. static: never. lazy: while its bot is busy. live: then, and blinks
 * while idle. running: always.
 */
export type AvatarMotionMode = 'static' | 'lazy' | 'live' | 'running';

/** For so long an avatar keeps moving once its bot is idle again. */
export const AVATAR_SETTLE_MS = 1400;
/** Avatars up to this size stand still. */
export const AVATAR_STILL_MAX_SIZE = 24;
/** Below this size an idle avatar blinks less. */
export const AVATAR_COMPACT_SIZE = 44;
/** Motion is measured in hundredths of the avatar's width. */
export const AVATAR_MOTION_UNITS = 100;
/** How far the eyes travel when the head turns by 90 degrees. */
export const AVATAR_EYE_REACH = { x: 34, y: 36 };
/** The share of an eye that a shut lid covers. */
export const AVATAR_LID_CLOSE = 0.9;
/** How much narrower a body looks from the side. */
const TURN_NARROWING = 0.16;

/** May this avatar move now? */
export function avatarClock(avatar: {
  mode: AvatarMotionMode;
  onScreen: boolean;
  hasEyes: boolean;
  size: number;
  state: AvatarLifeState;
  settling: boolean;
  reducedMotion: boolean;
}): AvatarClockState {
  const { mode, onScreen, hasEyes, size, state, settling, reducedMotion } = avatar;
  if (mode === 'static' || !onScreen || !hasEyes || size <= AVATAR_STILL_MAX_SIZE) return 'still';
  if (state === 'idle' && !settling && mode !== 'running') {
    return mode === 'live' ? 'parked' : 'still';
  }
  return reducedMotion ? 'parked' : 'running';
}

export function avatarLifeState(
  status: string | null | undefined,
  composing = false,
): AvatarLifeState {
  if (!status || !isRunWorking(status)) return 'idle';
  return composing ? 'thinking' : 'working';
}

/** The clips from which an avatar's motion is drawn. */
export function avatarClipPool(
  state: AvatarLifeState,
  size: number,
  mode: AvatarMotionMode,
): readonly string[] {
  if (state !== 'idle') return AVATAR_CLIP_POOLS[state];
  if (mode !== 'live') return AVATAR_CLIP_POOLS.settling;
  return size < AVATAR_COMPACT_SIZE ? AVATAR_CLIP_POOLS.compactIdle : AVATAR_CLIP_POOLS.idle;
}

/** A stretch of the avatar's clock, in seconds: a clip, or a bridge from one pose to another. */
export type AvatarScheduleSegment = { start: number; duration: number } & (
  | { clip: string; from?: undefined; to?: undefined }
  | { clip?: undefined; from: AvatarPose; to: AvatarPose }
);

/**
 * Lays clips of the pool end to end, none twice in a row, each pass over the pool in an order of
 * its own. A bridge leads from the pose at hand where the next clip begins elsewhere.
 */
export function avatarSchedule(
  pool: readonly string[],
  start: number,
  pose: AvatarPose,
  random: () => number,
  passes = 6,
): AvatarScheduleSegment[] {
  const segments: AvatarScheduleSegment[] = [];
  const mayRepeat = new Set(pool).size < 2;
  let previous: string | undefined;
  let current = pose;
  let time = start;
  const lay = (
    duration: number,
    motion: { clip: string } | { from: AvatarPose; to: AvatarPose },
  ) => {
    segments.push({ start: time, duration, ...motion });
    time += duration;
  };

  for (let pass = 0; pass < passes; pass++) {
    const bag = [...pool];
    while (bag.length > 0) {
      const candidates = [...bag.keys()].filter((at) => mayRepeat || bag[at] !== previous);
      if (candidates.length === 0) break;
      const place = candidates[Math.floor(random() * candidates.length)]!;
      const name = bag.splice(place, 1)[0]!;
      const clip = avatarClip(name);
      const to = avatarClipPose(clip, 0);
      const from = unwound(current, to);
      if (!meets(from, to)) lay(AVATAR_BRIDGE.seconds, { from, to });
      lay(clip.duration, { clip: name });
      current = avatarClipPose(clip, clip.duration);
      previous = name;
    }
  }
  return segments;
}

/** The same pose, its angles written within half a turn of the target's. */
function unwound(pose: AvatarPose, target: AvatarPose): AvatarPose {
  const near = (angle: number, other: number) => angle - 360 * Math.round((angle - other) / 360);
  return {
    ...pose,
    pitch: near(pose.pitch, target.pitch),
    yaw: near(pose.yaw, target.yaw),
    roll: near(pose.roll, target.roll),
  };
}

/** Are two poses so close that no one sees the step between them? */
function meets(a: AvatarPose, b: AvatarPose): boolean {
  const apart = (field: keyof AvatarPose) => Math.abs(a[field] - b[field]);
  return (
    Math.max(apart('pitch'), apart('yaw'), apart('roll')) <= 1 &&
    Math.max(apart('x'), apart('y')) <= 0.01 &&
    apart('zoom') <= 0.005 &&
    apart('lid') <= 0.05
  );
}

/** The pose of a schedule at a moment of the avatar's clock; past its end, the last one holds. */
export function avatarSchedulePose(
  segments: readonly AvatarScheduleSegment[],
  seconds: number,
): AvatarPose {
  'worklet';
  let segment = segments[0];
  if (!segment) return AVATAR_REST_POSE;
  for (let i = 1; i < segments.length && segments[i]!.start <= seconds; i++) segment = segments[i]!;
  const local = Math.min(segment.duration, Math.max(0, seconds - segment.start));
  if (segment.clip !== undefined) return avatarClipPose(avatarClip(segment.clip), local);
  const { from, to } = segment;
  const eased = avatarEase(AVATAR_BRIDGE.ease, local / segment.duration);
  return {
    pitch: from.pitch + (to.pitch - from.pitch) * eased,
    yaw: from.yaw + (to.yaw - from.yaw) * eased,
    roll: from.roll + (to.roll - from.roll) * eased,
    x: from.x + (to.x - from.x) * eased,
    y: from.y + (to.y - from.y) * eased,
    zoom: from.zoom + (to.zoom - from.zoom) * eased,
    lid: from.lid + (to.lid - from.lid) * eased,
  };
}

/** What of an avatar is moved for a pose. */
export interface AvatarFrame {
  /** Degrees. */
  rotate: number;
  /** Fractions of the avatar's size. */
  translateX: number;
  translateY: number;
  scaleX: number;
  scaleY: number;
  /** Motion units. */
  eyeX: number;
  eyeY: number;
  /** Factor of the eye's height. */
  lid: number;
}

/** The drawing of a pose; `awake`, from 0 to 1, fades it in from rest. */
export function avatarFrame(pose: AvatarPose, awake: number): AvatarFrame {
  'worklet';
  const turn = Math.sin((pose.yaw * Math.PI) / 180);
  const nod = Math.sin((pose.pitch * Math.PI) / 180);
  const scale = pose.zoom / AVATAR_REST_POSE.zoom;
  return {
    rotate: pose.roll * awake,
    translateX: pose.x * pose.zoom * 0.5 * awake,
    translateY: pose.y * pose.zoom * 0.5 * awake,
    scaleX: 1 + (scale * (1 - TURN_NARROWING * Math.abs(turn)) - 1) * awake,
    scaleY: 1 + (scale * (1 - TURN_NARROWING * Math.abs(nod)) - 1) * awake,
    eyeX: turn * AVATAR_EYE_REACH.x * awake,
    eyeY: nod * AVATAR_EYE_REACH.y * awake,
    lid: 1 - AVATAR_LID_CLOSE * pose.lid * awake,
  };
}
