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

/** States are told by `aria-` properties: browsers never hear of `accessibilityState`. */
export interface TouchableProps
  extends Omit<PressableProps, 'style' | 'children' | 'accessibilityState' | 'accessibilityValue'> {
  ref?: Ref<View>;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
  /** The colour in which a press shows; a breath of the text's colour where none is given. */
  ripple?: ColorValue;
}

/** What every control that can be pressed is made of. Give round ones `overflow: 'hidden'`. */
export function Touchable({ ripple, ...props }: TouchableProps) {
  const { native } = useTheme();
  const color = ripple ?? withAlpha(native.label, 0.12);
  return <Pressable android_ripple={androidRipple(color)} {...props} />;
}
