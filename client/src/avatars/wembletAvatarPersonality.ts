/*
 * Gives each mascot its own movement: tables of profiles supply base durations and limb factors,
 * and a generator seeded from the bot's fields varies them. wembletAvatarPersonality first settles
 * on a set and a design, looks up that design's row, then draws the timings in a fixed order, so
 * equal input yields equal timings. wembletPersonalityBodyTransform keeps no state and turns an
 * archetype and the progress of a cycle into one pose.
 */
import { WEMBLET_AVATAR_VARIANT_NAMES, wembletAvatarVariant } from './classicAvatarArt';
import {
  HERITAGE_AVATAR_MOTIONS,
  type HeritageAvatarMotion,
  heritageAvatarVariant,
} from './heritageAvatarArt';
import { shippedHash, shippedRandom } from './seededChoice';

/** The style of the body's movement. */
export type AvatarArchetype =
  'aquatic' | 'current' | 'royal' | 'spark' | 'cloud' | 'prowl' | 'aerial' | 'dragon';
/** The effect around the mascot. */
export type AvatarElement = 'water' | 'earth' | 'spark' | 'air' | 'cosmos' | 'fire';

/** The personality of a design. Bots with the same design still have individual timings. */
export interface PersonalityProfile {
  name: string;
  archetype: AvatarArchetype;
  element: AvatarElement;
  baseBodyMs: number;
  baseIdleMs: number;
  /**
   * Divides the task, effect and limb durations, so a higher value is faster: 1.38 turns 2400 ms
   * into about 1739 ms before the random spread. Body and idle durations ignore it.
   */
  tempo: number;
  /**
   * Factors for the angle of each limb's swing; they leave its period alone.
   */
  limbScale: Record<HeritageAvatarMotion, number>;
}

/**
 * Columns are matched by position, and the last six are all numbers, so swapping two of them still
 * compiles.
 */
type Row = [
  ...[name: string, archetype: AvatarArchetype, element: AvatarElement],
  ...[baseBodyMs: number, baseIdleMs: number, tempo: number],
  ...[tail: number, wing: number, crest: number, jaw: number],
];
const profile = (...row: Row): PersonalityProfile => {
  const [name, archetype, element, baseBodyMs, baseIdleMs, tempo, tail, wing, crest, jaw] = row;
  const limbScale = { tail, wing, crest, jaw };
  return { name, archetype, element, baseBodyMs, baseIdleMs, tempo, limbScale };
};

// biome-ignore format: a table
export const WEMBLET_CLASSIC_PERSONALITIES: readonly PersonalityProfile[] = [
  profile('Pemsa', 'aquatic', 'water', 4650, 22400, 1, 1.05, 1.1, 1, 1),
  profile('Brisa', 'current', 'water', 3850, 20600, 1.15, 1.35, 1.25, 1.1, 1),
  profile('Nopal', 'royal', 'earth', 5350, 25200, 0.92, 0.9, 0.95, 1.15, 1),
  profile('Chispa', 'spark', 'spark', 3150, 18400, 1.38, 1.4, 1.45, 1.3, 1.2),
  profile('Nube', 'cloud', 'air', 6150, 27800, 0.82, 0.85, 0.8, 0.9, 0.85),
  profile('Eco', 'aquatic', 'cosmos', 4950, 23600, 0.96, 1.15, 1.2, 1.1, 1),
];

// biome-ignore format: a table
export const WEMBLET_HERITAGE_PERSONALITIES: readonly PersonalityProfile[] = [
  profile('Guerrero mexica', 'royal', 'cosmos', 5100, 24600, 0.95, 1, 1.05, 1.4, 1.1),
  profile('Guerrero jaguar', 'prowl', 'earth', 3650, 19800, 1.28, 1.45, 1.15, 1.1, 1.35),
  profile('Águila', 'aerial', 'air', 3450, 21200, 1.24, 1.15, 1.55, 1.35, 1.1),
  profile('Quetzalcóatl', 'dragon', 'fire', 4150, 21800, 1.18, 1.45, 1.3, 1.35, 1.4),
  profile('Xiuhcóatl', 'dragon', 'fire', 3550, 19200, 1.32, 1.5, 1.35, 1.45, 1.5),
  profile('Guardiana de obsidiana', 'royal', 'cosmos', 5450, 26100, 0.9, 0.95, 1.1, 1.25, 1),
  profile('Kukulkán', 'dragon', 'fire', 4350, 22900, 1.14, 1.4, 1.3, 1.3, 1.35),
  profile('Guardián de jade', 'royal', 'earth', 5650, 26800, 0.88, 0.9, 0.95, 1.2, 1),
  profile('Jaguar de la selva', 'prowl', 'earth', 3750, 20200, 1.25, 1.5, 1.15, 1.1, 1.3),
  profile('Guacamaya', 'aerial', 'air', 3250, 18900, 1.34, 1.25, 1.6, 1.45, 1.2),
  profile('Ceiba', 'cloud', 'earth', 5950, 27400, 0.85, 0.9, 0.9, 1.15, 0.9),
  profile('Dragón del cenote', 'current', 'water', 4050, 21500, 1.2, 1.45, 1.35, 1.25, 1.3),
];

export interface LimbMotion {
  periodMs: number;
  delayMs: number;
  angleDeg: number;
}

/** Individual timings. Delays are zero or negative: the cycle started before time 0. */
export interface AvatarPersonality {
  kind: 'heritage' | 'wemblet';
  variantIndex: number;
  characterName: string;
  archetype: AvatarArchetype;
  element: AvatarElement;
  tempo: number;
  bodyPeriodMs: number;
  bodyDelayMs: number;
  idleCycleMs: number;
  idleDelayMs: number;
  taskPeriodMs: number;
  taskDelayMs: number;
  pawLeftDelayMs: number;
  pawRightDelayMs: number;
  fxPeriodMs: number;
  fxDelayMs: number;
  workSide: 1 | -1;
  limbMotions: Record<HeritageAvatarMotion, LimbMotion>;
}

export function wembletAvatarPersonality(bot: {
  identity?: string;
  avatarSet?: string;
  shapeIndex?: number;
  color?: string;
}): AvatarPersonality {
  const { identity, avatarSet = '', shapeIndex, color = '' } = bot;
  // An empty identity falls through to the color as well; bots with neither share one key.
  const key = identity || color || 'default';
  const classicCount = WEMBLET_AVATAR_VARIANT_NAMES.length;
  // In this set, indexes past the classic designs run on into the heritage ones: with 6 classic
  // names, 8 becomes heritage shape 2.
  const heritageShape =
    avatarSet === 'wemblet' && shapeIndex !== undefined && shapeIndex >= classicCount
      ? shapeIndex - classicCount
      : undefined;
  const isHeritage = avatarSet === 'mesoamerica' || heritageShape !== undefined;
  const variantIndex = isHeritage
    ? heritageAvatarVariant(key, heritageShape ?? shapeIndex)
    : wembletAvatarVariant(key, shapeIndex);
  const profiles = isHeritage ? WEMBLET_HERITAGE_PERSONALITIES : WEMBLET_CLASSIC_PERSONALITIES;
  // Both tables need a row for each index that the variant functions can return; a missing row
  // throws here.
  const { name, archetype, element, baseBodyMs, baseIdleMs, tempo, limbScale } =
    profiles[variantIndex]!;

  const seedKey = [key, avatarSet, shapeIndex ?? 'auto', variantIndex, color].join(':');
  // All values below come from this one generator, so a draw inserted midway changes every value
  // after it. The prefix is hashed too.
  const draw = shippedRandom(shippedHash(`wemblet-personality/v1/${seedKey}`));
  // Varies a duration evenly to both sides: 4650 ms with a spread of 0.12 lands between 4092 and
  // 5208 ms.
  const around = (ms: number, spread = 0.12) => Math.round(ms * (1 - spread + draw() * 2 * spread));
  // Picks a starting point within the period. The shift wraps around: a draw of 0.7 shifted by
  // 0.45 becomes 0.15, which is -300 ms for a period of 2000 ms.
  const within = (periodMs: number, shift = 0) => -Math.round(((draw() + shift) % 1) * periodMs);

  const bodyPeriodMs = around(baseBodyMs);
  const bodyDelayMs = within(bodyPeriodMs);
  const idleCycleMs = around(baseIdleMs);
  const idleDelayMs = within(idleCycleMs);
  const taskPeriodMs = around(2400 / tempo);
  const taskDelayMs = within(taskPeriodMs);
  const pawLeftDelayMs = within(taskPeriodMs);
  const pawRightDelayMs = within(taskPeriodMs, 0.45);
  const fxPeriodMs = around(3200 / tempo, 0.14);
  const fxDelayMs = within(fxPeriodMs);
  const workSide = draw() > 0.5 ? 1 : -1;
  // Takes three draws, in the order period, delay, angle. The angle varies by 8 percent either
  // way: 10 degrees with a factor of 1.4 ends up between 12.88 and 15.12.
  const limb = (motion: HeritageAvatarMotion): LimbMotion => {
    const { periodMs: basePeriodMs, angleDeg } = HERITAGE_AVATAR_MOTIONS[motion];
    const periodMs = around(basePeriodMs / tempo);
    return {
      periodMs,
      delayMs: within(periodMs),
      angleDeg: Math.round(angleDeg * limbScale[motion] * (0.92 + draw() * 0.16) * 100) / 100,
    };
  };
  // The order of these entries is the order of the draws, and it differs from the columns of the
  // profile table. Sorting them would change the timings.
  const limbMotions = {
    crest: limb('crest'),
    wing: limb('wing'),
    tail: limb('tail'),
    jaw: limb('jaw'),
  };

  return {
    kind: isHeritage ? 'heritage' : 'wemblet',
    variantIndex,
    characterName: name,
    archetype,
    element,
    tempo,
    bodyPeriodMs,
    bodyDelayMs,
    idleCycleMs,
    idleDelayMs,
    taskPeriodMs,
    taskDelayMs,
    pawLeftDelayMs,
    pawRightDelayMs,
    fxPeriodMs,
    fxDelayMs,
    workSide,
    limbMotions,
  };
}

export interface BodyPose {
  bodyX: number;
  bodyY: number;
  bodyRotateDeg: number;
  bodyScaleX: number;
  bodyScaleY: number;
}

/** Runs on the UI thread for every mascot and frame. */
export function wembletPersonalityBodyTransform(
  archetype: AvatarArchetype,
  progress: number,
  side: 1 | -1 = 1,
): BodyPose {
  'worklet';
  // In JavaScript the remainder keeps the sign of the dividend, so the second step is needed for
  // negative progress: -0.25 becomes 0.75.
  const p = ((progress % 1) + 1) % 1;
  const angle = 2 * Math.PI * p;
  const s1 = Math.sin(angle);
  const s2 = Math.sin(2 * angle);
  const c1 = Math.cos(angle);
  /** 0 at the start of the cycle, 1 in the middle. */
  const w = 0.5 - 0.5 * c1;
  // The side mirrors only the horizontal shift and the rotation; height and scale are the same for
  // both.
  switch (archetype) {
    case 'current':
      return {
        bodyX: side * s1 * 4.2,
        bodyY: -1.6 + s2 * 1.4,
        bodyRotateDeg: side * s1 * 4.2,
        bodyScaleX: 1 + c1 * 0.035,
        bodyScaleY: 1 - c1 * 0.03,
      };
    case 'dragon':
      return {
        bodyX: side * s1 * 3,
        bodyY: -1.8 + Math.sin(2 * angle + 0.6) * 2.1,
        bodyRotateDeg: side * c1 * 5.2,
        bodyScaleX: 1 + s2 * 0.045,
        bodyScaleY: 1 + w * 0.055,
      };
    case 'prowl': {
      // Crouches and pulls back, then jumps forward.
      const sinks = p < 0.45;
      // Rises from 0 to 1 and returns to 0 within each part, so the position does not jump where
      // the parts meet. Its peaks are at 0.225, with a height of 1.8, and at 0.725, with -3.4.
      const arc = Math.sin((sinks ? p / 0.45 : (p - 0.45) / 0.55) * Math.PI);
      const crouch = (sinks ? 1.8 : -3.4) * arc;
      return {
        bodyX: side * (sinks ? -1.4 : 3.2) * arc,
        bodyY: crouch,
        bodyRotateDeg: side * (sinks ? -3 : 3.6) * s1,
        bodyScaleX: crouch > 0 ? 1.06 : 0.96,
        bodyScaleY: crouch > 0 ? 0.94 : 1.055,
      };
    }
    case 'aerial':
      return {
        bodyX: side * s1 * 1.8,
        bodyY: -2.8 * w,
        bodyRotateDeg: side * Math.sin(3 * angle) * 4.8,
        bodyScaleX: 1 - s2 * 0.03,
        bodyScaleY: 1 + w * 0.045,
      };
    case 'cloud':
      return {
        bodyX: side * s1 * 2.2,
        bodyY: -3.2 * w,
        bodyRotateDeg: side * c1 * 2.6,
        bodyScaleX: 1 + s1 * 0.025,
        bodyScaleY: 1 + w * 0.035,
      };
    case 'spark': {
      // The absolute value makes four hops per cycle, landing at each quarter. On landing the body
      // is wide and flat (1.055 by 0.96), at the top it is stretched (1 by 1.04).
      const hop = Math.abs(s2);
      return {
        bodyX: side * s2 * 2.4,
        bodyY: -3.8 * hop,
        bodyRotateDeg: side * Math.cos(2 * angle) * 4.5,
        bodyScaleX: 1 + (1 - hop) * 0.055,
        bodyScaleY: 0.96 + hop * 0.08,
      };
    }
    case 'royal':
      return {
        bodyX: 0,
        bodyY: -2.4 * w,
        bodyRotateDeg: side * s1 * 1.8,
        bodyScaleX: 1 + w * 0.035,
        bodyScaleY: 1 + w * 0.045,
      };
    // Serves 'aquatic', the one archetype without a case. A newly added archetype would also end
    // up here without a type error.
    default:
      return {
        bodyX: side * s1 * 1.6,
        bodyY: -2.4 * w,
        bodyRotateDeg: side * s1 * 2.4,
        bodyScaleX: 1 + s1 * 0.035,
        bodyScaleY: 1 + w * 0.045,
      };
  }
}
