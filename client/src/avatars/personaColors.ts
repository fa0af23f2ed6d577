import { parseBotAvatarValue } from '@wemblix/schema/bots';
import type { Tokens } from '../appearance/tokens';
import { shippedHash, shippedRandom } from './seededChoice';

/** A bot's color, either from the palette or a custom one. */
export interface PersonaColorDef {
  id: string;
  name: string;
  hex: string;
  /** A former value of the color, which older bots still have. */
  previousHex?: string;
}

export const BOT_COLOR_LIST: readonly PersonaColorDef[] = [
  { id: 'white', name: 'Staff White', hex: '#FFFFFF' },
  { id: 'violet', name: 'Executive Violet', hex: '#A97EFE', previousHex: '#8B5CF6' },
  { id: 'green', name: 'Emerald', hex: '#00C972', previousHex: '#10B981' },
  { id: 'orange', name: 'Forge Orange', hex: '#FF781C', previousHex: '#F97316' },
  { id: 'cyan', name: 'Cyber Cyan', hex: '#1CC3B0', previousHex: '#06B6D4' },
  { id: 'blue', name: 'Cobalt Blue', hex: '#2A92FE', previousHex: '#3B82F6' },
  { id: 'yellow', name: 'Amber Gold', hex: '#FFAF38', previousHex: '#EAB308' },
  { id: 'brown', name: 'Caramel Bronze', hex: '#A27952', previousHex: '#8D6E63' },
  { id: 'red', name: 'Crimson Red', hex: '#FF3E51', previousHex: '#EF4444' },
  { id: 'magenta', name: 'Neon Pink', hex: '#FF5EB1', previousHex: '#EC4899' },
  { id: 'gray', name: 'Slate Silver', hex: '#94A3B8', previousHex: '#64748B' },
];

export const BOT_AVATAR_COLORS: readonly string[] = BOT_COLOR_LIST.map(({ hex }) => hex);
export const DEFAULT_BOT_AVATAR_COLOR = '#A97EFE';

/** Resolves a color by id, name or hex value. The default is derived from the identity. */
export function resolvePersonaColorDef(identity: string, color?: string): PersonaColorDef {
  if (color) {
    const wanted = color.toLowerCase();
    const known =
      BOT_COLOR_LIST.find(({ id, name }) => id === wanted || name.toLowerCase() === wanted) ??
      BOT_COLOR_LIST.find(
        ({ hex, previousHex }) =>
          hex.toLowerCase() === wanted || previousHex?.toLowerCase() === wanted,
      );
    if (known) return known;
    if (/^#(?:[\da-f]{3}|[\da-f]{6})$/i.test(color)) {
      return { id: 'custom', name: 'Custom', hex: color };
    }
  }
  const draw = shippedRandom(shippedHash(identity))();
  return BOT_COLOR_LIST[Math.floor(draw * BOT_COLOR_LIST.length)] ?? BOT_COLOR_LIST[0]!;
}

export function botActivityColor(identity: string, avatarValue = ''): string {
  const avatar = parseBotAvatarValue(avatarValue);
  const color = avatar.kind === 'color' || avatar.kind === 'shape' ? avatar.color : undefined;
  return resolvePersonaColorDef(identity, color).hex;
}

/** Expands "#abc" to "#aabbcc". */
function sixDigits(color: string): string {
  const digits = color.replace('#', '');
  return `#${digits.length === 3 ? digits.replace(/./g, '$&$&') : digits}`;
}

/** Red, green and blue, from 0 to 255. */
export function channelsOf(color: string): [red: number, green: number, blue: number] {
  const digits = sixDigits(color);
  const channel = (at: number) => Number.parseInt(digits.slice(at, at + 2), 16) || 0;
  return [channel(1), channel(3), channel(5)];
}

/** From sRGB to linear light. WCAG and the sRGB standard use different thresholds. */
function linear(channel: number, straightEnd: number): number {
  const c = channel / 255;
  return c <= straightEnd ? c / 12.92 : ((c + 0.055) / 1.055) ** 2.4;
}

/** Relative luminance as defined by WCAG 2, from 0 to 1. */
export function relativeLuminance(color: string): number {
  const [red, green, blue] = channelsOf(color);
  return (
    0.2126 * linear(red, 0.03928) + 0.7152 * linear(green, 0.03928) + 0.0722 * linear(blue, 0.03928)
  );
}

/** Contrast ratio as defined by WCAG 2, from 1 to 21. */
export function contrastRatio(a: string, b: string): number {
  const [first, second] = [relativeLuminance(a), relativeLuminance(b)];
  return (Math.max(first, second) + 0.05) / (Math.min(first, second) + 0.05);
}

const BUBBLE_TEXT = '#FFFFFF';
const READABLE_CONTRAST = 4.5;
/** Above this luminance, black text has a higher contrast than white. */
const MIDDLE_LUMINANCE = 0.179;

/**
 * The colors of the user's bubbles in a bot's thread: the bot's color, darkened until white text is
 * readable. Undefined for photos and for white, which use the theme's default.
 */
export function chatUserBubbleColors(avatarValue: string, identity: string) {
  const avatar = parseBotAvatarValue(avatarValue);
  if (avatar.kind === 'image') return undefined;
  const persona = resolvePersonaColorDef(
    identity,
    avatar.kind === 'other' ? undefined : avatar.color,
  );
  if (persona.id === 'white') return undefined;
  return { background: readableBeside(persona.hex, BUBBLE_TEXT), foreground: BUBBLE_TEXT };
}

/** Adjusts the color's lightness until it has enough contrast with the other one. */
function readableBeside(color: string, other: string): string {
  let written = sixDigits(color).toUpperCase();
  const [lightness, a, b] = toOklab(written);
  const direction = relativeLuminance(other) > MIDDLE_LUMINANCE ? -0.01 : 0.01;
  for (let step = 1; contrastRatio(written, other) < READABLE_CONTRAST; step++) {
    written = fromOklab(lightness + step * direction, a, b);
  }
  return written;
}

/** A bot's name in its color. Falls back to muted text if the contrast is too low. */
export const nameColor = (
  color: string,
  { muted, mutedForeground }: Pick<Tokens, 'muted' | 'mutedForeground'>,
): string => (contrastRatio(color, muted) < 1.5 ? mutedForeground : readableBeside(color, muted));

// The OKLab color space: changing only its lightness preserves the perceived hue.
function toOklab(color: string): [number, number, number] {
  const [red, green, blue] = channelsOf(color).map((channel) => linear(channel, 0.04045)) as [
    number,
    number,
    number,
  ];
  const l = Math.cbrt(0.4122214708 * red + 0.5363325363 * green + 0.0514459929 * blue);
  const m = Math.cbrt(0.2119034982 * red + 0.6806995451 * green + 0.1073969566 * blue);
  const s = Math.cbrt(0.0883024619 * red + 0.2817188376 * green + 0.6299787005 * blue);
  return [
    0.2104542553 * l + 0.793617785 * m - 0.0040720468 * s,
    1.9779984951 * l - 2.428592205 * m + 0.4505937099 * s,
    0.0259040371 * l + 0.7827717662 * m - 0.808675766 * s,
  ];
}

function fromOklab(lightness: number, a: number, b: number): string {
  const l = (lightness + 0.3963377774 * a + 0.2158037573 * b) ** 3;
  const m = (lightness - 0.1055613458 * a - 0.0638541728 * b) ** 3;
  const s = (lightness - 0.0894841775 * a - 1.291485548 * b) ** 3;
  const channels = [
    4.0767416621 * l - 3.3077115913 * m + 0.2309699292 * s,
    -1.2684380046 * l + 2.6097574011 * m - 0.3413193965 * s,
    -0.0041960863 * l - 0.7034186147 * m + 1.707614701 * s,
  ];
  const digits = channels.map((channel) => {
    const c = Math.min(1, Math.max(0, channel));
    const encoded = c <= 0.0031308 ? 12.92 * c : 1.055 * c ** (1 / 2.4) - 0.055;
    return Math.round(encoded * 255)
      .toString(16)
      .padStart(2, '0');
  });
  return `#${digits.join('').toUpperCase()}`;
}

export interface PageColors {
  background: string;
  foreground: string;
}

/** How the eyes contrast with the body: darker, lighter, or in the page's background color. */
export function botEyeTone(color: string): 'dark' | 'light' | 'page' {
  if (contrastRatio(color, '#FFFFFF') < 2.4) return 'dark';
  return contrastRatio(color, '#000000') < 2 ? 'light' : 'page';
}

export function botEyeInk(color: string, { background, foreground }: PageColors): string {
  const tone = botEyeTone(color);
  if (tone === 'page') return background;
  const backgroundIsDarker =
    contrastRatio(background, '#FFFFFF') > contrastRatio(foreground, '#FFFFFF');
  return (tone === 'dark') === backgroundIsDarker ? background : foreground;
}
