import { createObservableStore } from '@wemblix/client/state';
import { useSyncExternalStore } from 'react';
import { AccessibilityInfo } from 'react-native';

const running = createObservableStore(false);
let isListening = false;

function subscribe(listener: () => void) {
  if (!isListening) {
    isListening = true;
    AccessibilityInfo.addEventListener('screenReaderChanged', running.set);
    void AccessibilityInfo.isScreenReaderEnabled().then(running.set);
  }
  return running.subscribe(listener);
}

/** Whether a screen reader is running. Use it only for what must be rendered differently. */
export const useScreenReader = (): boolean => useSyncExternalStore(subscribe, running.getSnapshot);
