import { avatarClip } from './avatarClips';
import {
  AVATAR_LID_CLOSE,
  AVATAR_MOTION_UNITS,
  type AvatarFrame,
  type AvatarScheduleSegment,
  avatarFrame,
  avatarSchedulePose,
} from './avatarLife';
import {
  AVATAR_TYPING_DOTS,
  type AvatarPoke,
  avatarPokeFrame,
  avatarRestingBlink,
} from './avatarMotion';
import type { EyeGeometry } from './organicAvatarShapes';

// The current frame of a plain avatar. Runs on the UI thread, so callees are defined first.

export interface LiveFrame extends AvatarFrame {
  /** The progress of the body's transition to the middle typing dot, from 0 to 1. */
  grow: number;
}

export const AVATAR_AT_REST: LiveFrame = {
  rotate: 0,
  translateX: 0,
  translateY: 0,
  scaleX: 1,
  scaleY: 1,
  eyeX: 0,
  eyeY: 0,
  lid: 1,
  grow: 0,
};

const MORPH_SHRINK = 1 - (2 * AVATAR_TYPING_DOTS.radius) / AVATAR_MOTION_UNITS;

function morphGrow(morph: number): number {
  'worklet';
  const grown = Math.min(1, Math.max(0, morph));
  return grown * grown * (3 - 2 * grown);
}

/** How far the eyelids are closed. A resting avatar plays only the blinks of its clips. */
function restingClosure(schedule: readonly AvatarScheduleSegment[], seconds: number): number {
  'worklet';
  let closure = 0;
  for (let i = 0; i < schedule.length; i++) {
    const segment = schedule[i]!;
    if (segment.start > seconds) break;
    const local = seconds - segment.start;
    if (segment.clip === undefined || local > segment.duration + 1) continue;
    const blinks = avatarClip(segment.clip).blinks;
    for (let at = 0; blinks && at < blinks.length; at++) {
      closure = Math.max(closure, avatarRestingBlink(local - blinks[at]!));
    }
  }
  return closure;
}

/**
 * `awake`, `morph` and `pokeProgress` are from 0 to 1. For an avatar at rest, the same object is
 * returned each time, which avoids rerendering.
 */
export function liveFrame(
  schedule: readonly AvatarScheduleSegment[],
  seconds: number,
  awake: number,
  morph: number,
  poke: AvatarPoke | null,
  pokeProgress: number,
): LiveFrame {
  'worklet';
  const closure = awake < 1 ? restingClosure(schedule, seconds) : 0;
  const isPoked = poke !== null && pokeProgress < 1;
  if (awake === 0 && morph === 0 && !isPoked && closure === 0) return AVATAR_AT_REST;

  const grow = morphGrow(morph);
  const frame = avatarFrame(avatarSchedulePose(schedule, seconds), awake);
  const live = { ...frame, grow, lid: Math.min(frame.lid, 1 - AVATAR_LID_CLOSE * closure) };
  if (isPoked) {
    const pokeFrame = avatarPokeFrame(poke, pokeProgress);
    live.rotate += pokeFrame.rotate;
    live.translateY += pokeFrame.translateY;
    live.eyeY += pokeFrame.eyeY;
    live.scaleY *= pokeFrame.scaleY;
  }
  const size = 1 - MORPH_SHRINK * grow;
  live.scaleX *= size;
  live.scaleY *= size;
  return live;
}

/** One eye, a bar with round ends. `scale` is the view box width divided by 100. */
export function eyeState(eyes: EyeGeometry, cx: number, scale: number, frame: LiveFrame) {
  'worklet';
  const height = frame.grow >= 0.5 ? 0 : eyes.height * frame.lid;
  return {
    x: cx - eyes.width / 2 + frame.eyeX * scale,
    y: eyes.cy - height / 2 + frame.eyeY * scale,
    height,
  };
}
