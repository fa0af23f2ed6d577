import type { LogoAvatarActivity } from './logoAvatarActivity';
import { LOGO_AVATAR_BODY_Y, type LogoAvatarTraits } from './logoAvatarBody';
import { type LogoAvatarFrame, logoAvatarFrame, phase } from './logoAvatarMotion';
import type { EyeGeometry } from './organicAvatarShapes';
import {
  type AvatarPersonality,
  type LimbMotion,
  wembletPersonalityBodyTransform,
} from './wembletAvatarPersonality';

// The transforms of a mascot's parts at a time of its clock. All functions run on the UI thread, so
// callees are defined first.

const DOZING_LID = 0.14;

/** While idle, mascots with a personality doze periodically, with almost closed eyes. */
export function livelyFrame(
  activity: LogoAvatarActivity,
  traits: LogoAvatarTraits,
  personality: AvatarPersonality | undefined,
  ms: number,
): LogoAvatarFrame {
  'worklet';
  const frame = logoAvatarFrame(activity, traits, ms, false, personality !== undefined);
  if (personality && activity === 'idle') {
    const at = phase(ms, personality.idleDelayMs, personality.idleCycleMs);
    if (at >= 0.58 && at <= 0.84) frame.blink *= DOZING_LID;
  }
  return frame;
}

/** The transform of a part: an SVG matrix and an opacity. */
export interface PartPose {
  matrix: [a: number, b: number, c: number, d: number, e: number, f: number];
  opacity: number;
}

export function movedPart(x: number, y: number, opacity = 1): PartPose {
  'worklet';
  return { matrix: [1, 0, 0, 1, x, y], opacity };
}

/** Scales and rotates around a point, then translates. */
function posed(
  aboutX: number,
  aboutY: number,
  degrees: number,
  scaleX: number,
  scaleY: number,
  x: number,
  y: number,
): PartPose {
  'worklet';
  const angle = (degrees * Math.PI) / 180;
  const a = scaleX * Math.cos(angle);
  const b = scaleX * Math.sin(angle);
  const c = -scaleY * Math.sin(angle);
  const d = scaleY * Math.cos(angle);
  const e = aboutX + x - a * aboutX - c * aboutY;
  const f = aboutY + y - b * aboutX - d * aboutY;
  return { matrix: [a, b, c, d, e, f], opacity: 1 };
}

export function turnedPart(degrees: number, aboutX: number, aboutY: number): PartPose {
  'worklet';
  return posed(aboutX, aboutY, degrees, 1, 1, 0, 0);
}

/** The body of a mascot without a personality. */
export function breathingBody(frame: LogoAvatarFrame): PartPose {
  'worklet';
  return posed(50, 84, 0, frame.bodyScale, frame.bodyScale, 0, frame.bodyY);
}

/** The body of a mascot with a personality. */
export function livelyBody(personality: AvatarPersonality, ms: number): PartPose {
  'worklet';
  const { archetype, bodyDelayMs, bodyPeriodMs, workSide } = personality;
  const progress = phase(ms, bodyDelayMs, bodyPeriodMs);
  const body = wembletPersonalityBodyTransform(archetype, progress, workSide);
  return posed(
    50,
    84,
    body.bodyRotateDeg,
    body.bodyScaleX,
    body.bodyScaleY,
    body.bodyX,
    body.bodyY,
  );
}

/** The body of the greeting mascot. */
export function welcomingBody(ms: number): PartPose {
  'worklet';
  const angle = 2 * Math.PI * phase(ms, 0, 3200);
  const swing = Math.sin(angle);
  return posed(50, 54, 2.2 * swing, 1, 1, 1.5 * swing, -1.5 + 1.5 * Math.cos(angle));
}

export function eyesPose(eyes: EyeGeometry, gaze: number, frame: LogoAvatarFrame): PartPose {
  'worklet';
  const x = frame.eyeX * gaze;
  const y = eyes.cy + LOGO_AVATAR_BODY_Y + frame.eyeY * gaze;
  return { matrix: [1, 0, 0, frame.lid * frame.blink, x, y], opacity: 1 };
}

export function limbAngle(limb: LimbMotion, activity: LogoAvatarActivity, ms: number): number {
  'worklet';
  if (activity === 'waiting' || activity === 'error') return 0;
  const effort = activity === 'idle' ? 0.9 : 1.35;
  return Math.sin((2 * Math.PI * (ms - limb.delayMs)) / limb.periodMs) * limb.angleDeg * effort;
}

/** The object that the mascot works with, such as a lens, a gear or a badge. */
export function taskCue(
  activity: LogoAvatarActivity,
  { taskDelayMs, taskPeriodMs }: AvatarPersonality,
  ms: number,
): PartPose {
  'worklet';
  const turns = (ms - taskDelayMs) / taskPeriodMs;
  if (activity === 'working') return turnedPart(360 * (turns % 1), 74, 80);
  const wave = Math.sin(2 * Math.PI * turns);
  if (activity === 'thinking') return movedPart(6 * wave, -4 * Math.abs(wave));
  return movedPart(0, -1.25 * (1 + wave), 0.72 + 0.28 * wave);
}

/** The effect of the mascot's element. It moves along an ellipse and brightens as it rises. */
export function elementalCue({ fxDelayMs, fxPeriodMs }: AvatarPersonality, ms: number): PartPose {
  'worklet';
  const angle = (2 * Math.PI * (ms - fxDelayMs)) / fxPeriodMs;
  const risen = 0.5 + 0.5 * Math.sin(angle);
  return movedPart(1.4 * Math.cos(angle), -2.6 * risen, 0.65 + 0.35 * risen);
}

export function sleepCue({ idleDelayMs, idleCycleMs }: AvatarPersonality, ms: number): PartPose {
  'worklet';
  const at = phase(ms, idleDelayMs, idleCycleMs);
  if (at < 0.57 || at > 0.85) return movedPart(0, 4, 0);
  return movedPart(0, -3 * Math.sin(20 * (at - 0.57)), 0.95);
}

export function rippleCue(ms: number): PartPose {
  'worklet';
  const angle = (2 * Math.PI * ms) / 2100;
  const wave = Math.sin(angle);
  return movedPart(3 * wave, -1.5 * Math.cos(angle), 0.72 + 0.14 * (1 + wave));
}

export function paddleCue(ms: number): PartPose {
  'worklet';
  const angle = (2 * Math.PI * ms) / 1100;
  return movedPart(-1.8 * Math.sin(angle), 2.2 * Math.cos(angle));
}

export function waveCue(ms: number): PartPose {
  'worklet';
  return turnedPart(4 + 18 * Math.sin((2 * Math.PI * ms) / 720), 66, 76);
}

/** Whether an idle mascot can stop in this pose: eyes open, and its badge fully visible. */
export function isPoseToRestIn(
  activity: LogoAvatarActivity,
  traits: LogoAvatarTraits,
  personality: AvatarPersonality | undefined,
  ms: number,
): boolean {
  if (activity !== 'idle') return !personality || taskCue(activity, personality, ms).opacity > 0.95;
  const isAwake = livelyFrame(activity, traits, personality, ms).blink === 1;
  return isAwake && (!personality || sleepCue(personality, ms).opacity === 0);
}
