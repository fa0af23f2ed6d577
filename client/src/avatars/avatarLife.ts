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

/** The activity that a plain avatar shows. While thinking, it turns into typing dots. */
export type AvatarLifeState = 'idle' | 'working' | 'thinking';

/**
 * "still": at rest, without a running clock. "parked": the clock runs, but only blinks are visible.
 * "running": animated.
 */
export type AvatarClockState = 'still' | 'parked' | 'running';

/**
 * When an avatar may be animated. "static": never. "lazy": while its bot is busy. "live": like
 * "lazy", with blinks while idle. "running": always.
 */
export type AvatarMotionMode = 'static' | 'lazy' | 'live' | 'running';

/** How long an avatar keeps moving after its bot becomes idle. */
export const AVATAR_SETTLE_MS = 1400;
/** Avatars up to this size are not animated. */
export const AVATAR_STILL_MAX_SIZE = 24;
/** Below this size, idle avatars blink less. */
export const AVATAR_COMPACT_SIZE = 44;
/** The avatar's width in motion units. */
export const AVATAR_MOTION_UNITS = 100;
/** The offset of the eyes when the head is turned by 90 degrees, in motion units. */
export const AVATAR_EYE_REACH = { x: 34, y: 36 };
/** The part of an eye that a closed lid covers. */
export const AVATAR_LID_CLOSE = 0.9;
/** How much narrower the body is when seen from the side. */
const TURN_NARROWING = 0.16;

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

export function avatarClipPool(
  state: AvatarLifeState,
  size: number,
  mode: AvatarMotionMode,
): readonly string[] {
  if (state !== 'idle') return AVATAR_CLIP_POOLS[state];
  if (mode !== 'live') return AVATAR_CLIP_POOLS.settling;
  return size < AVATAR_COMPACT_SIZE ? AVATAR_CLIP_POOLS.compactIdle : AVATAR_CLIP_POOLS.idle;
}

/** A segment of the avatar's clock, in seconds: either a clip or a transition between two poses. */
export type AvatarScheduleSegment = { start: number; duration: number } & (
  | { clip: string; from?: undefined; to?: undefined }
  | { clip?: undefined; from: AvatarPose; to: AvatarPose }
);

/**
 * Concatenates clips of the pool in random order, without immediate repetitions. Inserts a
 * transition where the next clip starts in a different pose.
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
  const append = (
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
      if (!isClose(from, to)) append(AVATAR_BRIDGE.seconds, { from, to });
      append(clip.duration, { clip: name });
      current = avatarClipPose(clip, clip.duration);
      previous = name;
    }
  }
  return segments;
}

/** Normalizes the pose's angles to within half a turn of the target's. */
function unwound(pose: AvatarPose, target: AvatarPose): AvatarPose {
  const near = (angle: number, other: number) => angle - 360 * Math.round((angle - other) / 360);
  return {
    ...pose,
    pitch: near(pose.pitch, target.pitch),
    yaw: near(pose.yaw, target.yaw),
    roll: near(pose.roll, target.roll),
  };
}

/** Whether the difference between two poses is invisible. */
function isClose(a: AvatarPose, b: AvatarPose): boolean {
  const apart = (field: keyof AvatarPose) => Math.abs(a[field] - b[field]);
  return (
    Math.max(apart('pitch'), apart('yaw'), apart('roll')) <= 1 &&
    Math.max(apart('x'), apart('y')) <= 0.01 &&
    apart('zoom') <= 0.005 &&
    apart('lid') <= 0.05
  );
}

/** After the end of the schedule, its last pose applies. */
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

export interface AvatarFrame {
  /** In degrees. */
  rotate: number;
  /** As fractions of the avatar's size. */
  translateX: number;
  translateY: number;
  scaleX: number;
  scaleY: number;
  /** In motion units. */
  eyeX: number;
  eyeY: number;
  /** The scale factor of the eye's height. */
  lid: number;
}

/** Converts a pose to transforms. `awake`, from 0 to 1, fades the motion in from rest. */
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
