import { type Context, type ReactNode, type Ref, useContext } from 'react';
import {
  type ColorValue,
  type GestureResponderEvent,
  Pressable,
  type PressableProps,
  ScrollView,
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

const LONG_PRESS = 'longpress';

/** A touch in a scroll view may start to scroll. Android's own lists wait as long. */
const SCROLL_DELAY_MS = 100;

/** React Native's types lack this context, which is null outside of scroll views. */
type WithContext = { Context: Context<object | null> };

/** Base of all pressable controls. Round ones need `overflow: 'hidden'`. */
export function Touchable({ ripple, ...props }: TouchableProps) {
  const { native } = useTheme();
  const color = ripple ?? withAlpha(native.label, 0.12);
  const isInScrollView = useContext((ScrollView as unknown as WithContext).Context) !== null;
  return (
    <Pressable
      // Only delays the feedback: a shorter tap gets it at its end.
      unstable_pressDelay={isInScrollView ? SCROLL_DELAY_MS : 0}
      android_ripple={androidRipple(color)}
      // Otherwise, `opacity` applies to each child, and the label of a disabled control can't be read.
      needsOffscreenAlphaCompositing
      {...props}
      {...listedActions(props)}
      // Android keeps the previous state if this is undefined.
      disabled={props.disabled ?? false}
    />
  );
}

/** Switch Access and braille displays only offer the actions that a control lists. */
function listedActions(props: TouchableProps): Partial<PressableProps> | undefined {
  const { onPress, onLongPress, 'aria-expanded': isExpanded } = props;
  if (props.accessibilityActions || props.disabled) return undefined;
  const names = [
    ...(onLongPress ? [LONG_PRESS] : []),
    ...(isExpanded === undefined ? [] : [isExpanded ? 'collapse' : 'expand']),
  ];
  if (!names.length) return undefined;
  return {
    accessibilityActions: names.map((name) => ({ name })),
    onAccessibilityAction(event) {
      const press = event.nativeEvent.actionName === LONG_PRESS ? onLongPress : onPress;
      press?.(event as unknown as GestureResponderEvent);
    },
  };
}
