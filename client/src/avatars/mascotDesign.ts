/*
 * Gathers what is needed to draw a bot's mascot: its timing traits, shades, eyes and, for a
 * figure, its personality and artwork. The avatar set and the shape index decide between a plain
 * body, a classic figure and a heritage design.
 */
import {
  type ClassicAvatarArt,
  WEMBLET_AVATAR_VARIANT_NAMES,
  wembletAvatarArt,
} from './classicAvatarArt';
import {
  type HeritageAvatarDesign,
  type HeritagePaint,
  heritageAvatarArt,
  heritageAvatarPaint,
} from './heritageAvatarArt';
import {
  LOGO_AVATAR_EYES,
  type LogoAvatarPaint,
  type LogoAvatarTraits,
  logoAvatarEyeInk,
  logoAvatarPaint,
  logoAvatarTraits,
} from './logoAvatarBody';
import type { EyeGeometry } from './organicAvatarShapes';
import type { PageColors } from './personaColors';
import { type AvatarPersonality, wembletAvatarPersonality } from './wembletAvatarPersonality';

/**
 * The `undefined` members let callers test `classic` or `heritage` on any design, and a match also
 * narrows `personality` to a defined value.
 */
export type MascotDesign = {
  traits: LogoAvatarTraits;
  paint: LogoAvatarPaint;
  eyes: EyeGeometry;
  eyeInk: string;
  /** How far the eyes move, as a factor. It is smaller for a face than for a plain body. */
  gaze: number;
} & (
  | { personality?: undefined; classic?: undefined; heritage?: undefined }
  | { personality: AvatarPersonality; classic: ClassicAvatarArt; heritage?: undefined }
  | {
      personality: AvatarPersonality;
      classic?: undefined;
      heritage: { design: HeritageAvatarDesign; paint: HeritagePaint };
    }
);

export function mascotDesign(
  bot: { identity?: string; color?: string; avatarSet?: string; shapeIndex?: number },
  page: PageColors,
): MascotDesign {
  const { color, avatarSet, shapeIndex } = bot;
  // With `||`, an empty identity also falls back. Bots without an identity then share their traits
  // if they have the same color.
  const identity = bot.identity || color || 'default';
  const isWemblet = avatarSet === 'wemblet';
  const traits = logoAvatarTraits(identity, color);
  // Only the plain mascot has hand-picked shades of orange.
  const paint = logoAvatarPaint(traits.color, traits.originalOrange && !isWemblet);
  const eyeInk = logoAvatarEyeInk(traits.color, page);
  if (!isWemblet && avatarSet !== 'mesoamerica') {
    return { traits, paint, eyes: LOGO_AVATAR_EYES, eyeInk, gaze: 1 };
  }

  const personality = wembletAvatarPersonality({
    identity,
    avatarSet,
    shapeIndex,
    color: traits.color,
  });
  // A gaze of 0.4 turns an eye offset of 4 units into 1.6.
  const figure = { traits, paint, personality, gaze: 0.4 };
  const classicCount = WEMBLET_AVATAR_VARIANT_NAMES.length;
  // Without a shape index, this set gets a classic figure, so the index is defined in the heritage
  // branch below.
  if (isWemblet && (shapeIndex === undefined || shapeIndex < classicCount)) {
    const classic = wembletAvatarArt(identity, shapeIndex);
    return { ...figure, classic, eyes: classic.eyes, eyeInk };
  }
  // In the combined numbering, heritage designs follow the classic figures: an index equal to
  // `classicCount` becomes variant 0. The other set's index is passed on unchanged and may be
  // undefined.
  const variant = isWemblet ? shapeIndex! - classicCount : shapeIndex;
  const design = heritageAvatarArt(identity, variant);
  const heritagePaint = heritageAvatarPaint(design, traits.color);
  // Heritage designs bring their own ink, which replaces the one chosen by contrast with the page.
  return {
    ...figure,
    heritage: { design, paint: heritagePaint },
    eyes: design.eyes,
    eyeInk: heritagePaint.ink,
  };
}
