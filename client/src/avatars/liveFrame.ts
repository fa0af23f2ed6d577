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

// A plain avatar at a moment of its life. Runs on the UI thread: callees stand above their callers.

export interface LiveFrame extends AvatarFrame {
  /** How far the body has shrunk into the middle one of the typing dots, from 0 to 1. */
  grow: number;
}

/** A plain avatar that stands still. */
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

/** How much of its width a body loses on its way to a dot. */
const MORPH_SHRINK = 1 - (2 * AVATAR_TYPING_DOTS.radius) / AVATAR_MOTION_UNITS;

function morphGrow(morph: number): number {
  'worklet';
  const grown = Math.min(1, Math.max(0, morph));
  return grown * grown * (3 - 2 * grown);
}

/** How far the blinks of the planned clips shut the lids of an avatar that does not play them. */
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
 * `awake`, `morph` and `pokeProgress` run from 0 to 1. An avatar at rest gets the same record each
 * time, so that nothing is drawn again.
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
    const answer = avatarPokeFrame(poke, pokeProgress);
    live.rotate += answer.rotate;
    live.translateY += answer.translateY;
    live.eyeY += answer.eyeY;
    live.scaleY *= answer.scaleY;
  }
  const size = 1 - MORPH_SHRINK * grow;
  live.scaleX *= size;
  live.scaleY *= size;
  return live;
}

/** One eye as a bar with round ends. `scale` is the width of the drawing in hundredths. */
export function eyeState(eyes: EyeGeometry, cx: number, scale: number, frame: LiveFrame) {
  'worklet';
  return {
    x: cx - eyes.width / 2 + frame.eyeX * scale,
    y: eyes.cy - eyes.height / 2 + frame.eyeY * scale,
    height: frame.grow >= 0.5 ? 0 : eyes.height * frame.lid,
  };
}
