import type { Text } from 'react-native';
import { KeyboardController } from 'react-native-keyboard-controller';

/** Whether the middle of a text is visible, not scrolled away or behind the keyboard. */
export function isInView(text: Text): boolean {
  const { top, bottom } = text.getBoundingClientRect();
  const middle = (top + bottom) / 2;
  const keyboard = KeyboardController.isVisible() ? KeyboardController.state().height : 0;
  for (let frame = text.parentElement; frame; frame = frame.parentElement) {
    const box = frame.getBoundingClientRect();
    // Modals have their own coordinates.
    const isWindow = frame.tagName === 'RN:ModalHostView' || !frame.parentElement;
    if (isWindow) return middle > 0 && middle < box.height - keyboard;
    if (frame.tagName === 'RN:ScrollView' && (middle < box.top || middle > box.bottom))
      return false;
  }
  return false;
}
