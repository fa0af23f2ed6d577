import type { MouseEvent } from 'react';
import {
  type GestureResponderEvent,
  Pressable,
  type PressableStateCallbackType,
  StyleSheet,
  View,
} from 'react-native';

import { useTheme } from '../appearance/theme';
import { withAlpha } from './pressFeedback';
import { pressedBySpace } from './spaceKey';
import type { TouchableProps } from './touchable';

/** Long enough for a finger that only scrolls by, and short enough to show before a tap has ended. */
const pressDelay = { delayPressIn: 25 };

/** A browser draws no ripple: the whole control takes the colour, and half of it under the pointer. */
export function Touchable({ ripple, children, ...props }: TouchableProps) {
  const { native } = useTheme();
  const backgroundColor = ripple ?? withAlpha(native.label, 0.12);
  // Browsers know buttons that are pressed, not selected ones.
  const isToggle = props.role === 'button' && props['aria-selected'] !== undefined;
  const { onLongPress } = props;
  return (
    <Pressable
      {...pressDelay}
      {...props}
      {...pressedBySpace}
      {...(isToggle && { 'aria-pressed': props['aria-selected'] })}
      {...(onLongPress && !props.disabled && openedAsMenu(onLongPress))}
    >
      {({ pressed, hovered }: PressableStateCallbackType & { hovered?: boolean }) => (
        <>
          {children}
          {(pressed || hovered) && (
            <View style={[styles.tint, { backgroundColor, opacity: pressed ? 1 : 0.5 }]} />
          )}
        </>
      )}
    </Pressable>
  );
}

/** The right button of a mouse and the menu key do what a long press does. */
const openedAsMenu = (onLongPress: (event: GestureResponderEvent) => void) => ({
  onContextMenu(event: MouseEvent) {
    // A finger has pressed long already.
    if (event.isDefaultPrevented()) return;
    event.preventDefault();
    onLongPress(event as unknown as GestureResponderEvent);
  },
});

const styles = StyleSheet.create({
  tint: { ...StyleSheet.absoluteFill, pointerEvents: 'none' },
});
