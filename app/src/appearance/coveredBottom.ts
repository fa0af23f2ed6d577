import { useKeyboardState } from 'react-native-keyboard-controller';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

/**
 * Height of the area that navigation buttons or the keyboard cover. For screens with a web view: it
 * scrolls to the focused field only once while the keyboard opens, so it must be resized in one
 * step, not gradually as in a `KeyboardAvoidingView`.
 */
export function useCoveredBottom(): number {
  const { bottom } = useSafeAreaInsets();
  const keyboard = useKeyboardState(({ isVisible, height }) => (isVisible ? height : 0));
  return Math.max(bottom, keyboard);
}
