import { createObservableStore } from '@wemblix/client/state';
import { useIsFocused } from 'expo-router';
import { useEffect, useRef } from 'react';

import { useAppForeground } from '../platform/appForeground';

const lastShown = createObservableStore(0);

/**
 * When a chat last came back on screen: its cards then read their content anew. The time is that of
 * `performance.now()`, which never goes back, whatever the user sets.
 */
export const chatOnScreen = {
  get: lastShown.getSnapshot,
  subscribe: lastShown.subscribe,
  mark: () => lastShown.set(performance.now()),
};

/** For the screen of a chat: marks each time that somebody comes back to it. */
export function useChatOnScreen(): void {
  useMarkOnReturn(useIsFocused());
  useMarkOnReturn(useAppForeground());
}

function useMarkOnReturn(isHere: boolean) {
  const hasLeft = useRef(false);
  useEffect(() => {
    if (!isHere) return;
    if (hasLeft.current) chatOnScreen.mark();
    return () => {
      hasLeft.current = true;
    };
  }, [isHere]);
}
