/*
 * Picks track, thumb and border colors for both states of a switch, with the caller's colors
 * taking precedence over those of the theme.
 */
import { systemGreen } from '@wemblix/client/appearance';
import type { ColorValue } from 'react-native';

import type { Theme } from '../appearance/theme';

export interface NativeSwitchProps {
  value: boolean;
  onValueChange: (value: boolean) => void;
  disabled?: boolean;
  accessibilityLabel?: string;
  accessibilityHint?: string;
  tabIndex?: 0 | -1;
  trackColor?: { true?: ColorValue; false?: ColorValue };
  thumbColor?: ColorValue;
  /** Track color when on, unless `trackColor` is set. */
  tintColor?: ColorValue;
}

/** The colors of a Material switch, on and off. */
export function switchColors({ appearance, tokens }: Theme, props: NativeSwitchProps) {
  const { trackColor, thumbColor, tintColor } = props;
  const isDark = appearance === 'dark';
  // Only null or undefined falls through to the next color. With `trackColor` `{ true: 'red' }`
  // and `tintColor` 'blue', the track is red when on and `tokens.secondary` when off. A
  // `thumbColor` applies to both states.
  return {
    on: {
      track: trackColor?.true ?? tintColor ?? systemGreen(appearance),
      thumb: thumbColor ?? tokens.faviconPlate,
      border: 'transparent',
    },
    off: {
      track: trackColor?.false ?? tokens.secondary,
      thumb: thumbColor ?? (isDark ? tokens.mutedForeground : tokens.muted),
      border: isDark ? 'transparent' : tokens.ring,
    },
  };
}
