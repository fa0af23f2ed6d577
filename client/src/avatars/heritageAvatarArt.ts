import type { LogoAvatarActivity } from './logoAvatarActivity';
import { logoAvatarPaint } from './logoAvatarBody';
import { MAYA_AVATAR_ART } from './mayaAvatarArt';
import { MEXICA_AVATAR_ART } from './mexicaAvatarArt';
import type { EyeGeometry } from './organicAvatarShapes';
import { designIndex } from './seededChoice';

export const HERITAGE_AVATAR_MOTIONS = {
  crest: { periodMs: 4800, angleDeg: 6 },
  wing: { periodMs: 3200, angleDeg: 12 },
  tail: { periodMs: 5200, angleDeg: 11 },
  jaw: { periodMs: 2600, angleDeg: 6 },
};
export type HeritageAvatarMotion = keyof typeof HERITAGE_AVATAR_MOTIONS;

/** `base` and its shades use the bot's color; the others are the design's own. */
export interface HeritagePaint {
  base: string;
  shade: string;
  light: string;
  ink: string;
  accent: string;
  accentShade: string;
  neutral: string;
  neutralShade: string;
  extra: string;
}

/** A filled path. With `motion`, it rotates around its pivot; otherwise it moves with the body. */
export type HeritageAvatarLayer = {
  path: string;
  fill: keyof HeritagePaint;
  opacity?: number;
} & (
  | { motion: HeritageAvatarMotion; pivot: readonly [x: number, y: number]; direction?: -1 }
  | { motion?: undefined; pivot?: undefined; direction?: undefined }
);

export interface HeritageAvatarDesign {
  name: string;
  palette: { base: string; accent: string; neutral: string; extra: string };
  eyes: EyeGeometry;
  /** From back to front. The eyes are above all layers. */
  layers: readonly HeritageAvatarLayer[];
}

export const HERITAGE_AVATAR_DESIGNS: readonly HeritageAvatarDesign[] = [
  ...MEXICA_AVATAR_ART,
  ...MAYA_AVATAR_ART,
];
/** The first designs are Mexica, the others Maya. */
export const HERITAGE_AVATAR_MEXICA_COUNT = MEXICA_AVATAR_ART.length;
export const HERITAGE_AVATAR_NAMES = HERITAGE_AVATAR_DESIGNS.map(({ name }) => name);
export const HERITAGE_AVATAR_COLORS = HERITAGE_AVATAR_DESIGNS.map(({ palette }) => palette.base);

/** The index of a bot's design. Derived from its identity if `variant` is not set. */
export const heritageAvatarVariant = (identity: string, variant?: number) =>
  designIndex(identity, variant, HERITAGE_AVATAR_DESIGNS.length);

export const heritageAvatarArt = (identity: string, variant?: number) =>
  HERITAGE_AVATAR_DESIGNS[heritageAvatarVariant(identity, variant)]!;

export function heritageAvatarPaint(
  { palette }: HeritageAvatarDesign,
  color?: string,
): HeritagePaint {
  const body = logoAvatarPaint(color || palette.base);
  const accent = logoAvatarPaint(palette.accent);
  const neutral = logoAvatarPaint(palette.neutral);
  return {
    base: body.base,
    shade: body.flank,
    light: body.light,
    ink: '#14131c',
    accent: accent.base,
    accentShade: accent.shadow,
    neutral: neutral.base,
    neutralShade: neutral.shadow,
    extra: palette.extra,
  };
}

/** The angle of a part in degrees, for mascots without a personality. */
export function heritageAvatarMotionAngle(
  motion: HeritageAvatarMotion,
  activity: LogoAvatarActivity,
  elapsedMs: number,
  phase: number,
): number {
  'worklet';
  if (activity === 'waiting' || activity === 'error') return 0;
  const { periodMs, angleDeg } = HERITAGE_AVATAR_MOTIONS[motion];
  const effort = activity === 'idle' ? 0.9 : 1.35;
  return Math.sin(2 * Math.PI * (elapsedMs / periodMs + phase)) * angleDeg * effort;
}
