import type { ColorValue, PressableProps } from 'react-native';

const HEX = /^#(?:[\da-f]{3}|[\da-f]{6}|[\da-f]{8})$/i;
const NUMBER = String.raw`\s*(\d*\.?\d+)\s*`;
const RGB = new RegExp(`^rgba?\\(${NUMBER},${NUMBER},${NUMBER}(?:,${NUMBER})?\\)$`, 'i');

/** The colour with this alpha in place of its own; a colour by name stays as it is. */
export function withAlpha(color: ColorValue, alpha: number): ColorValue {
  if (typeof color !== 'string') return color;
  const channels = HEX.test(color) ? hexChannels(color) : RGB.exec(color)?.slice(1, 4);
  return channels ? `rgba(${[...channels, alpha].join(', ')})` : color;
}

function hexChannels(color: string): number[] {
  const digits = color.length === 4 ? color.replace(/[^#]/g, '$&$&') : color;
  return [1, 3, 5].map((place) => Number.parseInt(digits.slice(place, place + 2), 16));
}

/** A ripple over the content of a pressable, which has to clip it to its shape. */
export const androidRipple = (color: ColorValue): PressableProps['android_ripple'] => ({
  color,
  foreground: true,
});
