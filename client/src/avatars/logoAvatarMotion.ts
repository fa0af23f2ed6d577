import { type LogoAvatarActivity, logoAvatarNeedsAttention } from './logoAvatarActivity';
import type { LogoAvatarTraits } from './logoAvatarBody';

// Frames are computed on the UI thread for every mascot. A worklet captures only what was defined
// before it, so callees come first. Arrays are read by index.

/** Keyframes of a cycle, with progress from 0 to 1. */
type MotionTrack = readonly (readonly [progress: number, value: number])[];

const BLINK_MS = 160;
const BREATH_MS = 4800;

/** Start times of blinks within the loop, in milliseconds. */
const BLINK_STARTS_THREE: readonly number[] = [4100, 11500, 20000];
const BLINK_STARTS_FOUR: readonly number[] = [3200, 8900, 14200, 21100];

/** Moves along three lines of text. */
// biome-ignore format: one line of text per line
const acrossLines = (width: number): MotionTrack => [
  [0, 0], [0.06, 0], [0.24, width], [0.28, width],
  [0.34, 0], [0.38, 0], [0.54, width], [0.58, width],
  [0.64, 0], [0.68, 0], [0.84, width], [0.88, width],
  [0.96, 0], [1, 0],
];
/** Moves down from line to line. */
// biome-ignore format: one line of text per line
const downLines = (height: number): MotionTrack => [
  [0, 0], [0.28, 0],
  [0.34, height], [0.58, height],
  [0.64, 2 * height], [0.88, 2 * height],
  [0.96, 0], [1, 0],
];

/** Presses the keys on the left, then those on the right. */
// biome-ignore format: one hand per line
const bothPresses = (left: number, right: number): MotionTrack => [
  [0, 0],
  [0.1, 0], [0.18, left], [0.26, 0],
  [0.56, 0], [0.64, right], [0.74, 0],
  [1, 0],
];

// biome-ignore format: one track per line
export const LOGO_AVATAR_MOTION_TRACKS = {
  blink: [[0, 1], [0.3125, 0.06], [0.4375, 0.06], [1, 1]],
  breathe: [[0, 1], [0.5, 1.005], [1, 1]],
  wembletBreath: [[0, 0], [0.5, 1], [1, 0]],
  idleX: [[0, 0], [0.66, 0], [0.7, 4], [0.78, 4], [0.82, 0], [1, 0]],
  idleY: [[0, 0], [0.66, 0], [0.7, -2], [0.78, -2], [0.82, 0], [1, 0]],
  readingX: acrossLines(20),
  readingY: downLines(5),
  readingLid: [[0, 0.76], [0.88, 0.76], [0.92, 0.06], [0.94, 0.06], [0.98, 0.76], [1, 0.76]],
  pageX: acrossLines(37),
  pageY: downLines(3),
  writingY: bothPresses(3, 6),
  bodyY: bothPresses(0.9, 1.4),
  keyLeft: [[0, 0.7], [0.1, 0.7], [0.18, 1], [0.26, 0.7], [1, 0.7]],
  keyRight: [[0, 0.7], [0.56, 0.7], [0.64, 1], [0.74, 0.7], [1, 0.7]],
  keyLeftY: [[0, 0], [0.1, 0], [0.18, 1], [0.26, 0], [1, 0]],
  keyRightY: [[0, 0], [0.56, 0], [0.64, 1], [0.74, 0], [1, 0]],
  thinkingX: [[0, 0], [0.08, 0], [0.24, -9], [0.4, -9], [0.56, -5], [0.65, -5], [0.82, 0], [0.9, 0], [1, 0]],
  thinkingY: [[0, -2], [0.08, -2], [0.24, -8], [0.4, -8], [0.56, -11], [0.65, -11], [0.82, -3], [0.9, -3], [1, -2]],
  thinkingLid: [[0, 1], [0.08, 1], [0.24, 0.8], [0.4, 0.8], [0.56, 0.68], [0.65, 0.68], [0.82, 0.9], [0.9, 0.9], [1, 1]],
  computerX: [[0, -10], [0.08, -10], [0.18, 10], [0.34, 10], [0.48, -8], [0.76, -8], [0.92, -10], [1, -10]],
  computerY: [[0, -3], [0.34, -3], [0.48, 6], [0.76, 6], [0.92, -3], [1, -3]],
  pointerX: [[0, 0], [0.08, 0], [0.18, 18], [0.34, 18], [0.48, 7], [0.76, 7], [0.92, 0], [1, 0]],
  pointerY: [[0, 0], [0.34, 0], [0.48, 2], [0.76, 2], [0.92, 0], [1, 0]],
  selection: [[0, 0], [0.5, 0], [0.56, 0.85], [0.76, 0.85], [0.84, 0], [1, 0]],
} satisfies Record<string, MotionTrack>;

/** Animated values of a mascot, in view box units unless stated otherwise. */
export interface LogoAvatarFrame {
  eyeX: number;
  eyeY: number;
  /** A factor of the eye's height. Above 1, the eyes are wide open. */
  lid: number;
  blink: number;
  bodyY: number;
  bodyScale: number;
  /** The reading position in the book. */
  pageX: number;
  pageY: number;
  /** Opacity and vertical offset of the keys. */
  keyLeft: number;
  keyRight: number;
  keyLeftY: number;
  keyRightY: number;
  pointerX: number;
  pointerY: number;
  /** An opacity. */
  selection: number;
}

/** Solves the easing curve (x1, 0, x2, 1) by bisection. */
export function ease(value: number, x1 = 0.45, x2 = 0.25): number {
  'worklet';
  if (value <= 0) return 0;
  if (value >= 1) return 1;
  let low = 0;
  let high = 1;
  for (let i = 0; i < 20; i++) {
    const t = (low + high) / 2;
    const left = 1 - t;
    if (3 * left * left * t * x1 + 3 * left * t * t * x2 + t * t * t < value) low = t;
    else high = t;
  }
  const t = (low + high) / 2;
  return 3 * (1 - t) * t * t + t * t * t;
}

export function sample(track: MotionTrack, progress: number, blink = false): number {
  'worklet';
  for (let i = 1; i < track.length; i++) {
    const to = track[i]!;
    if (progress > to[0]) continue;
    const from = track[i - 1]!;
    if (from[1] === to[1]) return to[1];
    const amount = (progress - from[0]) / (to[0] - from[0]);
    const eased = blink ? ease(amount, 0.42, 0.58) : ease(amount);
    return from[1] + (to[1] - from[1]) * eased;
  }
  return track[track.length - 1]![1];
}

/** The progress within a cycle, from 0 to 1. `delay` is the start of the cycle. */
export function phase(elapsed: number, delay: number, period: number): number {
  'worklet';
  return ((((elapsed - delay) % period) + period) % period) / period;
}

function stillPose(activity: LogoAvatarActivity, side: number): LogoAvatarFrame {
  'worklet';
  const frame: LogoAvatarFrame = {
    eyeX: 0,
    eyeY: 0,
    lid: 1,
    blink: 1,
    bodyY: 0,
    bodyScale: 1,
    pageX: 0,
    pageY: 0,
    keyLeft: 0.7,
    keyRight: 0.7,
    keyLeftY: 0,
    keyRightY: 0,
    pointerX: 0,
    pointerY: 0,
    selection: 0,
  };
  if (activity === 'reading') {
    frame.eyeX = -10;
    frame.eyeY = -5;
    frame.lid = 0.76;
  } else if (activity === 'writing') {
    frame.eyeY = 10;
    frame.lid = 0.62;
  } else if (activity === 'thinking') {
    frame.eyeX = -3 * side;
    frame.eyeY = -4;
    frame.lid = 0.8;
  } else if (activity === 'computer') {
    frame.lid = 1.12;
  } else if (logoAvatarNeedsAttention(activity)) {
    frame.lid = 0.9;
  } else if (activity === 'error') {
    frame.lid = 0.68;
  }
  return frame;
}

function blinkAt(traits: LogoAvatarTraits, elapsedMs: number): number {
  'worklet';
  const t = phase(elapsedMs, traits.blinkDelayMs, traits.blinkMs) * traits.blinkMs;
  const starts = traits.blinkVariant === 'three' ? BLINK_STARTS_THREE : BLINK_STARTS_FOUR;
  for (let i = 0; i < starts.length; i++) {
    const since = t - starts[i]!;
    if (since >= 0 && since <= BLINK_MS) {
      return sample(LOGO_AVATAR_MOTION_TRACKS.blink, since / BLINK_MS, true);
    }
  }
  return 1;
}

/**
 * The frame at a time of the mascot's clock. `reduced` returns the static pose, for reduced motion.
 * `detailed` is for mascots with a personality, which breathe more deeply.
 */
export function logoAvatarFrame(
  activity: LogoAvatarActivity,
  traits: LogoAvatarTraits,
  elapsedMs: number,
  reduced = false,
  detailed = false,
): LogoAvatarFrame {
  'worklet';
  const frame = stillPose(activity, traits.side);
  if (reduced || logoAvatarNeedsAttention(activity) || activity === 'error') return frame;
  frame.blink = blinkAt(traits, elapsedMs);

  const tracks = LOGO_AVATAR_MOTION_TRACKS;
  const period = traits.periods[activity];
  const p = phase(elapsedMs, -Math.round(period * traits.phase * 1000) / 1000, period);
  if (activity === 'reading') {
    frame.eyeX += sample(tracks.readingX, p);
    frame.eyeY += sample(tracks.readingY, p);
    frame.lid = sample(tracks.readingLid, p);
    frame.pageX = sample(tracks.pageX, p);
    frame.pageY = sample(tracks.pageY, p);
  } else if (activity === 'writing') {
    frame.eyeY += sample(tracks.writingY, p);
    frame.bodyY = sample(tracks.bodyY, p);
    frame.keyLeft = sample(tracks.keyLeft, p);
    frame.keyRight = sample(tracks.keyRight, p);
    frame.keyLeftY = sample(tracks.keyLeftY, p);
    frame.keyRightY = sample(tracks.keyRightY, p);
  } else if (activity === 'thinking') {
    frame.eyeX += sample(tracks.thinkingX, p) * traits.side;
    frame.eyeY += sample(tracks.thinkingY, p);
    frame.lid = sample(tracks.thinkingLid, p);
  } else if (activity === 'computer') {
    frame.eyeX = sample(tracks.computerX, p);
    frame.eyeY = sample(tracks.computerY, p);
    frame.pointerX = sample(tracks.pointerX, p);
    frame.pointerY = sample(tracks.pointerY, p);
    frame.selection = sample(tracks.selection, p);
  } else if (activity === 'idle') {
    frame.eyeX = sample(tracks.idleX, p) * traits.side;
    frame.eyeY = sample(tracks.idleY, p);
  }

  const atEase = activity === 'idle' || activity === 'working';
  if (detailed && activity !== 'writing') {
    const breath = sample(
      tracks.wembletBreath,
      phase(elapsedMs, -BREATH_MS * traits.phase, BREATH_MS),
    );
    frame.bodyY = (atEase ? -2.4 : -1.4) * breath;
    frame.bodyScale = 1 + (atEase ? 0.045 : 0.025) * breath;
  } else if (atEase) {
    frame.bodyScale = sample(tracks.breathe, p);
  }
  return frame;
}
