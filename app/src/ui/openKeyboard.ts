import type { TextInput } from 'react-native';
import { KeyboardController } from 'react-native-keyboard-controller';

/**
 * Focuses a field and opens the keyboard. A field stays focused when the keyboard is dismissed, and
 * `focus()` does nothing then.
 */
export function openKeyboard(field: TextInput | null): void {
  if (field?.isFocused()) KeyboardController.setFocusTo('current');
  else field?.focus();
}

const FIRST_TRY_MS = 50;
const SECOND_TRY_MS = 350;

/**
 * Like `openKeyboard`, for fields in a window or screen that is just opening: Android opens no
 * keyboard before that has finished. Returns a function that cancels this.
 */
export function openKeyboardSoon(findField: () => TextInput | null): () => void {
  const timers = [
    setTimeout(() => openKeyboard(findField()), FIRST_TRY_MS),
    setTimeout(() => {
      const field = findField();
      // The user may have focused another field since.
      if (field?.isFocused()) openKeyboard(field);
    }, SECOND_TRY_MS),
  ];
  return () => timers.forEach(clearTimeout);
}
