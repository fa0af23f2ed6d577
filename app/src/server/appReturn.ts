import { useIsFocused } from 'expo-router';
import { useEffect, useEffectEvent } from 'react';

import { subscribeAppState } from '../platform/appForeground';

/**
 * Calls `onReturn` when the app becomes active while this screen is focused. The user may have
 * changed what it shows in the browser or in another app.
 */
export function useAppReturn(onReturn: () => void): void {
  const isFocused = useIsFocused();
  const notify = useEffectEvent(onReturn);
  useEffect(() => {
    if (!isFocused) return;
    return subscribeAppState((state) => {
      if (state === 'active') notify();
    });
  }, [isFocused]);
}
