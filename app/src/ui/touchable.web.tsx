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

/** Ignores touches that start a scroll, and shows feedback before a tap ends. */
const pressDelay = { delayPressIn: 25 };

/** Browsers have no ripple: the whole control is tinted, and half as much while hovered. */
export function Touchable({ ripple, children, ...props }: TouchableProps) {
  const { native } = useTheme();
  const backgroundColor = ripple ?? withAlpha(native.label, 0.12);
  // For buttons, browsers support `aria-pressed`, but not `aria-selected`.
  const isToggle = props.role === 'button' && props['aria-selected'] !== undefined;
  const { onLongPress } = props;
  return (
    <Pressable
      {...pressDelay}
      {...props}
      {...pressedBySpace}
      {...(isToggle && { 'aria-pressed': props['aria-selected'] })}
      {...(onLongPress && !props.disabled && longPressOnContextMenu(onLongPress))}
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

/** Handles right clicks and the menu key like a long press. */
const longPressOnContextMenu = (onLongPress: (event: GestureResponderEvent) => void) => ({
  onContextMenu(event: MouseEvent) {
    // A long press has already been handled.
    if (event.isDefaultPrevented()) return;
    event.preventDefault();
    onLongPress(event as unknown as GestureResponderEvent);
  },
});

const styles = StyleSheet.create({
  tint: { ...StyleSheet.absoluteFill, pointerEvents: 'none' },
});
