import { createObservableStore } from '@wemblix/client/state';
import { useSyncExternalStore } from 'react';
import { AccessibilityInfo } from 'react-native';
import { useReducedMotion as useReducedMotionAtStart } from 'react-native-reanimated';

/** The system setting; undefined until it changes. */
const changed = createObservableStore<boolean | undefined>(undefined);
let isListening = false;

function subscribe(listener: () => void) {
  if (!isListening) {
    isListening = true;
    AccessibilityInfo.addEventListener('reduceMotionChanged', changed.set);
  }
  return changed.subscribe(listener);
}

/** Returns whether the user prefers reduced motion. Reanimated only reads this setting once. */
export function useReducedMotion(): boolean {
  const atStart = useReducedMotionAtStart();
  return useSyncExternalStore(subscribe, changed.getSnapshot) ?? atStart;
}
