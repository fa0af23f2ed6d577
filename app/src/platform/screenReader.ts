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

/** Does somebody listen to the screen? Only for what has to be drawn otherwise for them. */
export const useScreenReader = (): boolean => useSyncExternalStore(subscribe, running.getSnapshot);
