import type { KeyboardEvent } from 'react';

/**
 * The space bar presses any control that has the focus, but react-native-web knows that only of
 * buttons.
 */
export const pressedBySpace = (onPress: () => void) => ({
  onKeyDown(event: KeyboardEvent) {
    if (event.key !== ' ' || event.repeat) return;
    event.preventDefault();
    onPress();
  },
});
