import { useIsFocused } from 'expo-router';
import { useEffect, useEffectEvent } from 'react';

import { catchBrowserBack } from '../platform/browserLeave';

/** Gets the browser's way back while this screen is in front; false leaves it to the browser. */
export function useBackPress(onBack: () => boolean): void {
  const isFocused = useIsFocused();
  const goBack = useEffectEvent(onBack);
  useEffect(() => {
    if (isFocused) return catchBrowserBack(() => goBack());
  }, [isFocused]);
}
