/*
 * Renders the platform's switch; a track color in the props wins over the one of the theme.
 */
import { Switch } from 'react-native';

import { useTheme } from '../appearance/theme';
import { type NativeSwitchProps, switchColors } from './switchColors';

/** Switch for builds without Material views. */
export function PlainSwitch(props: NativeSwitchProps) {
  // Taken out so that the spread doesn't pass `tintColor` on; `switchColors` still gets it in
  // `props`.
  const { trackColor, thumbColor, tintColor: _, ...control } = props;
  const { on } = switchColors(useTheme(), props);
  return (
    <Switch
      {...control}
      accessible={props.tabIndex !== -1}
      accessibilityState={{ checked: props.value }}
      thumbColor={thumbColor}
      trackColor={trackColor ?? { true: on.track }}
    />
  );
}
