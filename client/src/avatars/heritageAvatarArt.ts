import type { LogoAvatarActivity } from './logoAvatarActivity';
import { logoAvatarPaint } from './logoAvatarBody';
import { MAYA_AVATAR_ART } from './mayaAvatarArt';
import { MEXICA_AVATAR_ART } from './mexicaAvatarArt';
import type { EyeGeometry } from './organicAvatarShapes';
import { designIndex } from './seededChoice';

/** How a moving part of a mascot swings: its period, and its angle at the far end. */
export const HERITAGE_AVATAR_MOTIONS = {
  crest: { periodMs: 4800, angleDeg: 6 },
  wing: { periodMs: 3200, angleDeg: 12 },
  tail: { periodMs: 5200, angleDeg: 11 },
  jaw: { periodMs: 2600, angleDeg: 6 },
};
export type HeritageAvatarMotion = keyof typeof HERITAGE_AVATAR_MOTIONS;

/** The colours of a design: what is "base" wears the bot's colour, the rest is the design's own. */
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

/** One filled path. With a motion it swings about its pivot, else it stays with the body. */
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
  /** Back to front; the eyes lie over all of them. */
  layers: readonly HeritageAvatarLayer[];
}

export const HERITAGE_AVATAR_DESIGNS: readonly HeritageAvatarDesign[] = [
  ...MEXICA_AVATAR_ART,
  ...MAYA_AVATAR_ART,
];
/** The designs before this one are Mexica, the others Maya. */
export const HERITAGE_AVATAR_MEXICA_COUNT = MEXICA_AVATAR_ART.length;
export const HERITAGE_AVATAR_NAMES = HERITAGE_AVATAR_DESIGNS.map(({ name }) => name);
export const HERITAGE_AVATAR_COLORS = HERITAGE_AVATAR_DESIGNS.map(({ palette }) => palette.base);

/** The number of a bot's design: the one it was given, else one that follows from its identity. */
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

/** The swing of a part in degrees, for a mascot that has no personality to time it. */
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
