import { createObservableStore } from '@wemblix/client/state';
import { useSyncExternalStore } from 'react';
import { AccessibilityInfo } from 'react-native';
import { useReducedMotion as useReducedMotionAtStart } from 'react-native-reanimated';

/** The setting since it was last changed; nothing until then. */
const changed = createObservableStore<boolean | undefined>(undefined);
let isListening = false;

function subscribe(listener: () => void) {
  if (!isListening) {
    isListening = true;
    AccessibilityInfo.addEventListener('reduceMotionChanged', changed.set);
  }
  return changed.subscribe(listener);
}

/** Does the user want less motion? Follows the setting, which the animation library reads once. */
export function useReducedMotion(): boolean {
  const atStart = useReducedMotionAtStart();
  return useSyncExternalStore(subscribe, changed.getSnapshot) ?? atStart;
}
