import type { GestureResponderEvent } from 'react-native';

type Press = (event: GestureResponderEvent) => void;

/**
 * Props of a pressable text that contains others. TalkBack clicks the innermost text, and React
 * Native ignores clicks on nested elements.
 */
export const pressedByInnerClicks = (onPress: Press | undefined) => ({
  onClickCapture(event: GestureResponderEvent) {
    if (event.target !== event.currentTarget) onPress?.(event);
  },
});
