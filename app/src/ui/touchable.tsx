import type { ReactNode, Ref } from 'react';
import {
  type ColorValue,
  Pressable,
  type PressableProps,
  type StyleProp,
  type View,
  type ViewStyle,
} from 'react-native';

import { useTheme } from '../appearance/theme';
import { androidRipple, withAlpha } from './pressFeedback';

/** Use `aria-` props for states: react-native-web ignores `accessibilityState`. */
export interface TouchableProps
  extends Omit<PressableProps, 'style' | 'children' | 'accessibilityState' | 'accessibilityValue'> {
  ref?: Ref<View>;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
  /** Color of the press feedback; defaults to a translucent text color. */
  ripple?: ColorValue;
}

/** Base of all pressable controls. Round ones need `overflow: 'hidden'`. */
export function Touchable({ ripple, ...props }: TouchableProps) {
  const { native } = useTheme();
  const color = ripple ?? withAlpha(native.label, 0.12);
  return <Pressable android_ripple={androidRipple(color)} {...props} />;
}
