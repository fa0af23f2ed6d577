import type { TextInput } from 'react-native';
import { KeyboardController } from 'react-native-keyboard-controller';

/**
 * Puts the caret into a field, and brings the keyboard. Whoever sends the keyboard away leaves the
 * field its focus, and `focus()` does nothing for a field that has it.
 */
export function openKeyboard(field: TextInput | null): void {
  if (field?.isFocused()) KeyboardController.setFocusTo('current');
  else field?.focus();
}

const FIRST_TRY_MS = 50;
const SECOND_TRY_MS = 350;

/**
 * The same where a window opens or closes, or a screen comes in: Android brings no keyboard before
 * that is done. Returns what calls it off.
 */
export function openKeyboardSoon(findField: () => TextInput | null): () => void {
  const timers = [
    setTimeout(() => openKeyboard(findField()), FIRST_TRY_MS),
    setTimeout(() => {
      const field = findField();
      // By now the user may be in another one.
      if (field?.isFocused()) openKeyboard(field);
    }, SECOND_TRY_MS),
  ];
  return () => timers.forEach(clearTimeout);
}
