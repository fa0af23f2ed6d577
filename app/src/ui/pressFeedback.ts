import type { ColorValue, PressableProps } from 'react-native';

const HEX = /^#(?:[\da-f]{3}|[\da-f]{6}|[\da-f]{8})$/i;
const NUMBER = String.raw`\s*(\d*\.?\d+)\s*`;
const RGB = new RegExp(`^rgba?\\(${NUMBER},${NUMBER},${NUMBER}(?:,${NUMBER})?\\)$`, 'i');

/** Replaces the alpha channel of a color. Named colors are returned unchanged. */
export function withAlpha(color: ColorValue, alpha: number): ColorValue {
  if (typeof color !== 'string') return color;
  const channels = HEX.test(color) ? hexChannels(color) : RGB.exec(color)?.slice(1, 4);
  return channels ? `rgba(${[...channels, alpha].join(', ')})` : color;
}

function hexChannels(color: string): number[] {
  const digits = color.length === 4 ? color.replace(/[^#]/g, '$&$&') : color;
  return [1, 3, 5].map((place) => Number.parseInt(digits.slice(place, place + 2), 16));
}

/** A ripple above the content. The pressable has to clip it to its shape. */
export const androidRipple = (color: ColorValue): PressableProps['android_ripple'] => ({
  color,
  foreground: true,
});
