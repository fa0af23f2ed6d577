import { useIsFocused } from 'expo-router';
import { useEffect, useEffectEvent } from 'react';

import { subscribeAppState } from '../platform/appForeground';

/**
 * Tells when the app comes back with this screen in front. The user may have finished in the browser or
 * in another app what the screen shows.
 */
export function useAppReturn(onReturn: () => void): void {
  const isFocused = useIsFocused();
  const tell = useEffectEvent(onReturn);
  useEffect(() => {
    if (!isFocused) return;
    return subscribeAppState((state) => {
      if (state === 'active') tell();
    });
  }, [isFocused]);
}
