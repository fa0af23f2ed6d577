import { useIsFocused } from 'expo-router';
import { useEffect, useEffectEvent } from 'react';

import { catchBrowserBack } from '../platform/browserLeave';

/**
 * Handles the browser's back button while the screen is focused; return false for its default action.
 */
export function useBackPress(onBack: () => boolean): void {
  const isFocused = useIsFocused();
  const goBack = useEffectEvent(onBack);
  useEffect(() => {
    if (isFocused) return catchBrowserBack(() => goBack());
  }, [isFocused]);
}
