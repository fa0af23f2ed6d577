import { useEffect, useRef } from 'react';
import type { KeyboardAwareScrollViewRef } from 'react-native-keyboard-controller';

/**
 * For a form that tells at its end why something failed: what was pressed may stand far above. Give the
 * returned ref to the view that scrolls.
 */
export function useErrorInView(error: string | undefined) {
  const form = useRef<KeyboardAwareScrollViewRef>(null);
  useEffect(() => {
    if (error) form.current?.scrollToEnd();
  }, [error]);
  return form;
}
