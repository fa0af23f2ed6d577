import { type AvatarKey, avatarTrackValue } from './avatarClips';

// Animations that are independent of the schedule. All run on the UI thread, so callees are defined
// first.

const RESTING_BLINK = { close: 0.1, open: 0.22 };

/** The three typing dots: lengths in motion units, times in seconds. */
export const AVATAR_TYPING_DOTS = {
  spread: 34,
  radius: 8,
  /** The extra radius of the leading dot, and its vertical offset. */
  lead: 3,
  lift: 4,
  period: 1.2,
  lag: 1 / 3,
  rise: 0.45,
  faint: 0.7,
};

/** The three dots next to a photo. Periods are in milliseconds. */
const PHOTO_PULSE = {
  working: { period: 2200, lag: 0.2, rise: 1, low: 0.35, high: 0.85 },
  typing: { period: 1000, lag: 0.16, rise: 0.6, low: 0.3, high: 1 },
};

function smoothStep(from: number, to: number, x: number): number {
  'worklet';
  const t = Math.min(1, Math.max(0, (x - from) / (to - from)));
  return t * t * (3 - 2 * t);
}

/** Rises to 1 and returns to 0 within the first `width` of a cycle. */
function bump(phase: number, width: number): number {
  'worklet';
  return phase < width ? (1 - Math.cos((2 * Math.PI * phase) / width)) / 2 : 0;
}

function cycle(time: number, period: number, lag: number): number {
  'worklet';
  const turns = time / period - lag;
  return turns - Math.floor(turns);
}

/** How far the lids of a resting avatar are closed, `seconds` after the start of a blink. */
export function avatarRestingBlink(seconds: number): number {
  'worklet';
  const { close, open } = RESTING_BLINK;
  if (seconds <= 0 || seconds >= close + open) return 0;
  return seconds < close
    ? (1 - Math.cos((Math.PI * seconds) / close)) / 2
    : (1 + Math.cos((Math.PI * (seconds - close)) / open)) / 2;
}

/**
 * In motion units from the center. As `morph` grows to 1, the outer dots emerge from the middle
 * one.
 */
export function avatarThinkingDot(slot: number, seconds: number, morph: number) {
  'worklet';
  const dots = AVATAR_TYPING_DOTS;
  const isMiddle = slot === 1;
  const out = smoothStep(0.25, 1, morph);
  const shown = isMiddle ? smoothStep(0.5, 1, morph) : smoothStep(0.35, 0.9, morph);
  const leading = bump(cycle(seconds, dots.period, slot * dots.lag), dots.rise) * out;
  return {
    x: (slot - 1) * dots.spread * out,
    y: -dots.lift * leading,
    radius: dots.radius * (isMiddle ? 1 : 0.6 + 0.4 * out) + dots.lead * leading,
    opacity: shown * (1 - dots.faint + dots.faint * leading),
  };
}

/** The opacity of a dot next to a photo, since the photo itself can't be animated. */
export function avatarPhotoDot(slot: number, ms: number, typing: boolean): number {
  'worklet';
  const pulse = typing ? PHOTO_PULSE.typing : PHOTO_PULSE.working;
  const risen = bump(cycle(ms, pulse.period, slot * pulse.lag), pulse.rise);
  return pulse.low + (pulse.high - pulse.low) * risen;
}

/** The timing of the letters above a sleeping bot, in milliseconds. */
const SLEEPING_LETTER = { cycle: 2400, high: 960, low: 1440 };

/** How far a letter has risen, from 0 to 1, `ms` after its first cycle started. */
export function sleepingLetterRise(ms: number): number {
  'worklet';
  const { cycle: period, high, low } = SLEEPING_LETTER;
  const at = Math.max(0, ms) % period;
  return smoothStep(0, high, at) - smoothStep(low, period, at);
}

/** The size of the "working" indicator, in points. */
export function avatarWorkingDot(size: number): { diameter: number; inset: number; ring: number } {
  const ring = size * 0.046;
  if (size <= 40) return { diameter: 10, inset: 0.5, ring };
  if (size < 80) return { diameter: 12, inset: 0, ring };
  return { diameter: size < 96 ? 15 : 17, inset: 3, ring };
}

export const AVATAR_POKES = ['spin', 'bounce', 'nod'] as const;
export type AvatarPoke = (typeof AVATAR_POKES)[number];
export const AVATAR_POKE_SECONDS: Record<AvatarPoke, number> = { spin: 0.8, bounce: 0.7, nod: 0.7 };

/** Keyframes at fractions of the duration: rotate, translateY, scaleY, eyeY. */
const POKE_KEYS: Record<AvatarPoke, readonly AvatarKey[]> = {
  // Starts one full turn back, which looks like the rest pose.
  spin: [
    [0, [-360, 0, 1, 0], [0.35, 0, 0.6, 0.55]],
    [0.45, [-170, -0.07, 1.04, -6], [0.3, 0.45, 0.25, 1.1]],
    [1, [0, 0, 1, 0], [0, 0, 1, 1]],
  ],
  bounce: [
    [0, [0, 0, 1, 0], [0.45, 0, 0.55, 1]],
    [0.12, [0, 0.02, 0.86, 4], [0.2, 0.6, 0.4, 1]],
    [0.4, [0, -0.15, 1.03, -6], [0.6, 0, 0.8, 0.4]],
    [0.64, [0, 0.02, 0.84, 3], [0.2, 0.6, 0.4, 1]],
    [0.8, [0, -0.04, 1.03, -1], [0.45, 0, 0.55, 1]],
    [1, [0, 0, 1, 0], [0, 0, 1, 1]],
  ],
  nod: [
    [0, [0, 0, 1, 0], [0.3, 0, 0.3, 1]],
    [0.26, [0, 0.05, 0.92, 16], [0.45, 0, 0.55, 1]],
    [0.48, [0, -0.01, 1.02, -3], [0.45, 0, 0.55, 1]],
    [0.7, [0, 0.025, 0.96, 8], [0.45, 0, 0.55, 1]],
    [1, [0, 0, 1, 0], [0, 0, 1, 1]],
  ],
};

/** `scaleY` is a factor for the avatar's frame; the other values are added to it. */
export function avatarPokeFrame(poke: string, progress: number) {
  'worklet';
  const isPlaying = progress > 0 && progress < 1;
  const values = isPlaying ? avatarTrackValue(POKE_KEYS[poke as AvatarPoke], progress) : null;
  return {
    rotate: values?.[0] ?? 0,
    translateY: values?.[1] ?? 0,
    scaleY: values?.[2] ?? 1,
    eyeY: values?.[3] ?? 0,
  };
}

export const WORKING_AVATAR_DURATIONS_MS: readonly number[] = [
  1800, 1350, 1600, 2400, 2400, 1350, 1100, 1350, 1600, 1350,
];

export const workingAvatarDuration = (seed: number) =>
  WORKING_AVATAR_DURATIONS_MS[seed % 10] ?? 1800;

/** A frame of the working loop. `progress` is from 0 to 1. */
export function workingAvatarFrame(seed: number, progress: number) {
  'worklet';
  const angle = 2 * Math.PI * progress;
  const swing = (1 - Math.cos(angle)) / 2;
  const frame = {
    translationX: 0,
    translationY: 0,
    scaleX: 1,
    scaleY: 1,
    rotation: 0,
    eyeOffsetX: 0,
    eyeOffsetY: 0,
  };
  switch (seed % 10) {
    case 0:
      frame.translationY = 2 - 5 * swing;
      frame.scaleX = 1.02 - 0.04 * swing;
      break;
    case 1:
      frame.translationY = 2 - 5 * swing;
      frame.scaleX = 1.04 - 0.08 * swing;
      frame.scaleY = 0.96 + 0.09 * swing;
      break;
    case 2:
    case 8:
      frame.translationX = -1 + 2 * swing;
      frame.rotation = -3 + 6 * swing;
      break;
    case 3:
    case 4:
      frame.scaleX = 0.98 + 0.06 * swing;
      frame.scaleY = frame.scaleX;
      frame.rotation = -4 + 8 * swing;
      break;
    case 5:
    case 9:
      frame.scaleX = 1.04 - 0.08 * swing;
      frame.scaleY = 0.96 + 0.08 * swing;
      break;
    case 6:
      frame.scaleX = 0.96 + 0.1 * swing;
      frame.scaleY = frame.scaleX;
      break;
    default:
      frame.rotation = -4 + 9 * swing;
  }
  switch (seed % 4) {
    case 0:
      frame.eyeOffsetX = 9 * Math.sin(angle);
      frame.eyeOffsetY = 2 * Math.cos(angle);
      break;
    case 1:
      frame.eyeOffsetX = 7 * Math.cos(angle);
      frame.eyeOffsetY = 4 * Math.sin(angle);
      break;
    case 2:
      frame.eyeOffsetX = 8 * Math.cos(angle);
      frame.eyeOffsetY = 3 * Math.sin(angle);
      break;
    default:
      frame.eyeOffsetX = 6 * Math.sin(2 * angle);
      frame.eyeOffsetY = 3 * Math.cos(2 * angle);
  }
  return frame;
}
