import { KeyboardController } from 'react-native-keyboard-controller';

/** Focuses the next editable text field on the screen, and skips all other controls. */
export const focusNextField = (): void => KeyboardController.setFocusTo('next');
