import { botEyeColor } from '../appearance/tokens';
import type { LogoAvatarActivity } from './logoAvatarActivity';
import type { EyeGeometry } from './organicAvatarShapes';
import {
  BOT_AVATAR_COLORS,
  channelsOf,
  contrastRatio,
  type PageColors,
  resolvePersonaColorDef,
} from './personaColors';
import { shippedHash, shippedRandom } from './seededChoice';

export const LOGO_AVATAR_VIEWBOX = '0 0 100 100';
/** How far moving parts extend beyond the view box. */
export const MASCOT_OVERHANG = 3;
export const MASCOT_VIEWBOX = '-3 -3 106 106';
/** The vertical offset of body, hands and eyes from their paths. */
export const LOGO_AVATAR_BODY_Y = 9;
export const LOGO_AVATAR_EYES: EyeGeometry = {
  width: 10.4,
  height: 16,
  leftCx: 40.5,
  rightCx: 59.5,
  cy: 40,
};

/** Extends beyond the view box, which clips it at the bottom. */
export const LOGO_BODY_PATH =
  'M-1.759 76.33C0.301 73.036 7.465 63.663 10.602 56.566C13.739 49.469 14.086 40.979 17.063 33.747C20.04 26.515 22.97 18.102 28.465 13.175C33.96 8.248 42.846 4.192 50.032 4.183C57.218 4.174 66.096 8.196 71.581 13.121C77.067 18.046 79.975 26.495 82.945 33.732C85.915 40.969 86.265 49.447 89.402 56.543C92.539 63.639 99.706 73.011 101.767 76.305L108 108L-8 108Z';
export const LOGO_LEFT_HAND_PATH = 'M-2 74C7 68 22 75 26 83C31 93 26 102 19 107H-2Z';
export const LOGO_RIGHT_HAND_PATH = 'M102 73C92 68 78 75 74 83C69 93 74 102 81 107H102Z';

const ellipse = (gradientTransform: string, r = 1) =>
  ({ gradientUnits: 'userSpaceOnUse', cx: 0, cy: 0, r, gradientTransform }) as const;

export const LOGO_AVATAR_LIGHTING = {
  body: { cx: '57%', cy: '30%', r: '76%' },
  flank: ellipse('matrix(45 0 0 44 0 32)'),
  /** `peak` and `shoulder` are opacities, at the center and at 40% of the radius. */
  crown: { ...ellipse('matrix(34 0 0 33 57 23.5)'), peak: 0.28, shoulder: 0.12 },
  leftHand: { cx: '60%', cy: '35%', r: '76%' },
  rightHand: { cx: '40%', cy: '35%', r: '76%' },
  leftContact: ellipse('matrix(7.5 0 0 17 24.5 91)'),
  rightContact: ellipse('matrix(7.5 0 0 17 75.5 91)'),
  rimUpper: ellipse('matrix(35.3494 0 0 45.3948 50.0193 49.4219)', 1.1),
  rimLeftTrim: ellipse('matrix(8.4 0 0 10.5 36 19)'),
  rimLeft: ellipse('matrix(66.2501 0 0 63.0879 -50 30.676)', 1.1),
  rimRight: ellipse('matrix(66.2472 0 0 63.3467 150 30.5562)', 1.1),
  handLight: { leftPeak: 0.15, rightPeak: 0.24, radius: '62%' },
} as const;

/** The shades of a body color, as lowercase six-digit hex values. */
export interface LogoAvatarPaint {
  base: string;
  light: string;
  mid: string;
  shadow: string;
  edge: string;
  deep: string;
  flank: string;
  contact: string;
  rim: string;
}

const ORANGE = { base: '#ff7b08', flank: '#c14d08', contact: '#961b00', rim: '#fff1dc' };

/** The shades of a body color. With `orange`, the mascot's hand-picked shades. */
export function logoAvatarPaint(color: string, orange = false): LogoAvatarPaint {
  const channels = channelsOf(orange ? ORANGE.base : color);
  const mix = (change: (channel: number) => number) =>
    `#${channels
      .map((channel) => Math.min(255, Math.round(change(channel))))
      .map((channel) => channel.toString(16).padStart(2, '0'))
      .join('')}`;
  const shade = (factor: number) => mix((channel) => channel * factor);
  return {
    base: shade(1),
    light: shade(1.12),
    mid: shade(1),
    shadow: shade(0.8),
    edge: shade(0.96),
    deep: shade(0.55),
    flank: orange ? ORANGE.flank : shade(0.58),
    contact: orange ? ORANGE.contact : shade(0.42),
    rim: orange ? ORANGE.rim : mix((channel) => channel + (255 - channel) * 0.9),
  };
}

/** Dark if that has enough contrast, otherwise the page color with the higher contrast. */
export function logoAvatarEyeInk(color: string, { background, foreground }: PageColors): string {
  if (contrastRatio(color, botEyeColor) >= 3.5) return botEyeColor;
  return contrastRatio(color, foreground) >= contrastRatio(color, background)
    ? foreground
    : background;
}

/** The duration of the animation loop. All shared tracks have periods that divide it. */
export const LOGO_AVATAR_LOOP_MS = 24_000;

/**
 * How long a mascot's clock runs before it restarts. The periods of a personality don't divide the
 * loop, so restarting after each loop would cause visible jumps. A jump once a day goes unnoticed.
 */
export const LOGO_AVATAR_CLOCK_SPAN_MS = 3600 * LOGO_AVATAR_LOOP_MS;

export interface LogoAvatarTraits {
  color: string;
  originalOrange: boolean;
  blinkMs: number;
  /** The number of blinks per loop. */
  blinkVariant: 'three' | 'four';
  blinkDelayMs: number;
  /** The start offset in each cycle, from 0 to 1. */
  phase: number;
  side: 1 | -1;
  energy: number;
  periods: Record<LogoAvatarActivity, number>;
}

export function seededLogoAvatarColor(identity: string): string {
  const draw = shippedRandom(shippedHash(`logo-avatar/color/v1/${identity}`))();
  return BOT_AVATAR_COLORS[Math.floor(draw * BOT_AVATAR_COLORS.length)]!;
}

/** The color does not affect the random values, so that a recolored bot keeps its timing. */
export function logoAvatarTraits(identity: string, color?: string): LogoAvatarTraits {
  const draw = shippedRandom(shippedHash(`logo-avatar/v2/${identity}`));
  const blinkVariant = draw() < 0.5 ? 'three' : 'four';
  const blinkDelayMs = -Math.round(draw() * LOGO_AVATAR_LOOP_MS * 1000) / 1000;
  const pace = Math.floor(draw() * 3);
  const phase = draw();
  const side = draw() > 0.5 ? 1 : -1;
  const energy = 0.92 + draw() * 0.16;

  const steady = [4000, 4800, 6000][pace]!;
  const persona = resolvePersonaColorDef(identity, color || seededLogoAvatarColor(identity));
  return {
    color: persona.hex,
    originalOrange: persona.id === 'orange',
    blinkMs: LOGO_AVATAR_LOOP_MS,
    blinkVariant,
    blinkDelayMs,
    phase,
    side,
    energy,
    periods: {
      idle: LOGO_AVATAR_LOOP_MS,
      working: steady,
      reading: steady,
      waiting: steady,
      error: steady,
      writing: [1200, 1500, 2000][pace]!,
      thinking: 6000,
      computer: 6000,
    },
  };
}
