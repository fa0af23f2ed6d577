import { useEffect, useRef } from 'react';
import type { KeyboardAwareScrollViewRef } from 'react-native-keyboard-controller';

/**
 * Scrolls to the end of a form when an error appears there. Pass the returned ref to the scroll view.
 */
export function useErrorInView(error: string | undefined) {
  const form = useRef<KeyboardAwareScrollViewRef>(null);
  useEffect(() => {
    if (error) form.current?.scrollToEnd();
  }, [error]);
  return form;
}
