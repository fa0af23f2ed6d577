// Poses are computed on the UI thread for every avatar and frame. A worklet captures only what was
// defined before it, so callees come first. Arrays are read by index, since destructuring and
// `for…of` allocate an iterator each time.

/** The pose of an avatar's head: angles in degrees, offsets as fractions of half its size. */
export interface AvatarPose {
  /** Positive looks down. */
  pitch: number;
  /** Positive looks right. */
  yaw: number;
  /** Positive is clockwise. */
  roll: number;
  x: number;
  y: number;
  zoom: number;
  /** 0 is open, 1 is closed. */
  lid: number;
}

/** The control points of a cubic Bézier easing curve from (0, 0) to (1, 1). */
type EaseCurve = readonly [x1: number, y1: number, x2: number, y2: number];

/** A keyframe: time, values, and the easing to the next keyframe. */
export type AvatarKey = readonly [time: number, values: readonly number[], ease?: EaseCurve];
type AvatarTrack = readonly AvatarKey[];

export interface AvatarClip {
  duration: number;
  /** pitch, yaw, roll */
  rotation?: AvatarTrack;
  /** x, y */
  position?: AvatarTrack;
  zoom?: AvatarTrack;
  lids?: AvatarTrack;
  blinks?: readonly number[];
}

const DEFAULT_EASE: EaseCurve = [0.45, 0, 0.55, 1];
const SOFT_START_EASE: EaseCurve = [0.35, 0.1, 0.25, 1];
// Slightly overshoots the last keyframe.
const OVERSHOOT_EASE: EaseCurve = [0.4, 0, 0.3, 1.06];

export const AVATAR_REST_POSE: AvatarPose = {
  pitch: 0,
  yaw: 0,
  roll: 0,
  x: 0,
  y: 0,
  zoom: 1,
  lid: 0,
};

/** The transition between two clips whose poses differ. */
export const AVATAR_BRIDGE = { seconds: 0.6, ease: DEFAULT_EASE };

const BLINK = { close: 0.08, open: 0.14 };

// biome-ignore format: one key per line
export const AVATAR_CLIPS = {
  tilt: {
    duration: 3,
    rotation: [
      [0, [0, 0, 0]],
      [0.5, [-14, 20, 16]],
      [0.75, [-12, 17, 15]],
      [1.3, [12, -22, -15]],
      [1.55, [10, -19, -14]],
      [2.1, [-6, 10, 9]],
      [2.3, [-5, 8, 8], OVERSHOOT_EASE],
      [3, [0, 0, 0]],
    ],
    position: [
      [0, [0, 0]],
      [0.5, [0.06, 0]],
      [0.75, [0.055, 0]],
      [1.3, [-0.06, 0]],
      [1.55, [-0.055, 0]],
      [2.1, [0.03, 0]],
      [2.3, [0.025, 0], OVERSHOOT_EASE],
      [3, [0, 0]],
    ],
    blinks: [1],
  },
  scan: {
    duration: 3.1,
    rotation: [
      [0, [0, 0, 0]],
      [0.45, [5, -38, -7]],
      [0.7, [6, -34, -6]],
      [1.3, [5, 38, 7]],
      [1.55, [6, 34, 6]],
      [2.15, [-20, -22, -9]],
      [2.4, [-18, -19, -8], OVERSHOOT_EASE],
      [3.1, [0, 0, 0]],
    ],
    position: [
      [0, [0, 0]],
      [0.45, [-0.06, 0]],
      [0.7, [-0.055, 0]],
      [1.3, [0.06, 0]],
      [1.55, [0.055, 0]],
      [2.15, [-0.03, -0.02]],
      [2.4, [-0.028, -0.02], OVERSHOOT_EASE],
      [3.1, [0, 0]],
    ],
    blinks: [0.95],
  },
  lean: {
    duration: 3.5,
    rotation: [
      [0, [0, 0, 0]],
      [0.5, [24, -28, -5]],
      [0.65, [25, -24, -4]],
      [1.25, [26, 26, 4]],
      [1.4, [25, 22, 4]],
      [1.95, [24, -24, -4]],
      [2.1, [24, -20, -3]],
      [2.7, [22, 24, 4], OVERSHOOT_EASE],
      [3.5, [0, 0, 0]],
    ],
    position: [
      [0, [0, 0]],
      [0.5, [0, 0.08]],
      [2.7, [0, 0.08], OVERSHOOT_EASE],
      [3.5, [0, 0]],
    ],
    zoom: [[0, [1]], [0.5, [1.12]], [2.7, [1.12], OVERSHOOT_EASE], [3.5, [1]]],
    lids: [[0, [0]], [0.5, [0.3]], [2.7, [0.3]], [3.3, [0]]],
    blinks: [1.7],
  },
  glance: {
    duration: 2.8,
    rotation: [
      [0, [0, 0, 0], SOFT_START_EASE],
      [0.4, [-30, 0, 0]],
      [0.65, [-28, 4, -2]],
      [1.15, [-24, 30, -12]],
      [1.4, [-22, 27, -11]],
      [1.95, [10, -16, 7]],
      [2.15, [9, -14, 6], OVERSHOOT_EASE],
      [2.8, [0, 0, 0]],
    ],
    position: [
      [0, [0, 0], SOFT_START_EASE],
      [0.4, [0, -0.05]],
      [0.65, [0, -0.05]],
      [1.15, [0.04, -0.04]],
      [1.4, [0.04, -0.04]],
      [1.95, [-0.03, 0.02]],
      [2.15, [-0.03, 0.02], OVERSHOOT_EASE],
      [2.8, [0, 0]],
    ],
    blinks: [1.6],
  },
  bob: {
    duration: 3,
    rotation: [
      [0, [0, 0, 0]],
      [0.5, [10, -20, -12]],
      [1, [0, 0, 0]],
      [1.5, [10, 20, 12]],
      [2, [0, 0, 0]],
      [2.5, [10, -16, -10]],
      [3, [0, 0, 0]],
    ],
    position: [
      [0, [0, 0]],
      [0.5, [-0.05, 0.08]],
      [1, [0, 0]],
      [1.5, [0.05, 0.08]],
      [2, [0, 0]],
      [2.5, [-0.04, 0.08]],
      [3, [0, 0]],
    ],
    blinks: [1.2],
  },
  peer: {
    duration: 2.8,
    rotation: [
      [0, [0, 0, 0]],
      [0.5, [6, 40, 10]],
      [0.75, [5, 36, 9]],
      [1.25, [-12, 32, 6]],
      [1.45, [-11, 30, 6]],
      [1.95, [8, 38, 10]],
      [2.15, [7, 35, 9], OVERSHOOT_EASE],
      [2.8, [0, 0, 0]],
    ],
    position: [
      [0, [0, 0]],
      [0.5, [0.12, 0]],
      [2.15, [0.11, 0], OVERSHOOT_EASE],
      [2.8, [0, 0]],
    ],
    zoom: [[0, [1]], [0.5, [1.08]], [2.15, [1.08], OVERSHOOT_EASE], [2.8, [1]]],
    lids: [[0, [0]], [0.5, [0.2]], [1.25, [0]], [1.95, [0.2]], [2.6, [0]]],
    blinks: [1.05],
  },
  // Ends after a full turn, which looks like the rest pose.
  spin: {
    duration: 2.8,
    rotation: [
      [0, [0, 0, 0]],
      [0.35, [-8, 0, -14], [0.4, 0, 0.3, 1]],
      [1.15, [-14, 0, 368]],
      [1.45, [-12, 0, 360]],
      [1.95, [-20, -24, 352]],
      [2.15, [-18, -21, 353], OVERSHOOT_EASE],
      [2.8, [0, 0, 360]],
    ],
    position: [[0, [0, 0]], [0.35, [0, 0.03]], [0.75, [0, -0.08]], [1.15, [0, 0]]],
    blinks: [2.3],
  },
  still: { duration: 5 },
  rest: { duration: 5, blinks: [2.4] },
  hold: { duration: 6.5, blinks: [3.6] },
  blink: { duration: 5.5, blinks: [2, 2.36] },
} satisfies Record<string, AvatarClip>;

export type AvatarClipName = keyof typeof AVATAR_CLIPS;

const NO_CLIP: AvatarClip = { duration: 0 };

/** The clips that a schedule picks from. Duplicates are played more often. */
// biome-ignore format: one pool per line
export const AVATAR_CLIP_POOLS = {
  working: ['tilt', 'tilt', 'scan', 'scan', 'lean', 'lean', 'glance', 'glance', 'bob', 'bob', 'peer', 'peer', 'spin'],
  idle: ['rest', 'hold', 'blink'],
  compactIdle: ['rest', 'hold'],
  settling: ['still'],
  thinking: ['still'],
} satisfies Record<string, readonly AvatarClipName[]>;

export function avatarClip(name: string): AvatarClip {
  'worklet';
  return (AVATAR_CLIPS as Record<string, AvatarClip>)[name] ?? NO_CLIP;
}

/** Solves the easing curve for `progress` with Newton's method. */
export function avatarEase(curve: EaseCurve, progress: number): number {
  'worklet';
  const x1 = curve[0];
  const x2 = curve[2];
  let s = progress;
  for (let i = 0; i < 8; i++) {
    const left = 1 - s;
    const slope = 3 * left * left * x1 + 6 * left * s * (x2 - x1) + 3 * s * s * (1 - x2);
    if (Math.abs(slope) < 0.000001) break;
    const x = 3 * left * left * s * x1 + 3 * left * s * s * x2 + s * s * s;
    s = Math.min(1, Math.max(0, s - (x - progress) / slope));
  }
  const left = 1 - s;
  return 3 * left * left * s * curve[1] + 3 * left * s * s * curve[3] + s * s * s;
}

/** Interpolates a track. Outside of its keyframes, the first or last value applies. */
export function avatarTrackValue(
  keys: AvatarTrack | undefined,
  t: number,
): readonly number[] | null {
  'worklet';
  if (!keys?.length) return null;
  if (t <= keys[0]![0]) return keys[0]![1];
  for (let i = 1; i < keys.length; i++) {
    const to = keys[i]!;
    if (t > to[0]) continue;
    const from = keys[i - 1]!;
    const progress = (t - from[0]) / Math.max(to[0] - from[0], 0.000000001);
    const eased = avatarEase(from[2] ?? DEFAULT_EASE, progress);
    const values = from[1].slice();
    for (let at = 0; at < values.length; at++) {
      const value = values[at]!;
      values[at] = value + ((to[1][at] ?? value) - value) * eased;
    }
    return values;
  }
  return keys[keys.length - 1]![1];
}

/** How far blinks close the eyelids, from 0 to 1. */
function authoredBlink(blinks: readonly number[] | undefined, t: number): number {
  'worklet';
  let closure = 0;
  for (let i = 0; blinks && i < blinks.length; i++) {
    const local = t - blinks[i]!;
    if (local < 0 || local > BLINK.close + BLINK.open) continue;
    const shut =
      local <= BLINK.close
        ? avatarEase(DEFAULT_EASE, local / BLINK.close)
        : 1 - avatarEase(DEFAULT_EASE, (local - BLINK.close) / BLINK.open);
    closure = Math.max(closure, shut);
  }
  return closure;
}

export function avatarClipPose(clip: AvatarClip, t: number): AvatarPose {
  'worklet';
  const rotation = avatarTrackValue(clip.rotation, t);
  const position = avatarTrackValue(clip.position, t);
  return {
    pitch: rotation?.[0] ?? 0,
    yaw: rotation?.[1] ?? 0,
    roll: rotation?.[2] ?? 0,
    x: position?.[0] ?? 0,
    y: position?.[1] ?? 0,
    zoom: avatarTrackValue(clip.zoom, t)?.[0] ?? AVATAR_REST_POSE.zoom,
    lid: Math.max(avatarTrackValue(clip.lids, t)?.[0] ?? 0, authoredBlink(clip.blinks, t)),
  };
}
