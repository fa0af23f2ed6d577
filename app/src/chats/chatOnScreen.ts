import { createObservableStore } from '@wemblix/client/state';
import { useIsFocused } from 'expo-router';
import { useEffect, useRef } from 'react';

import { useAppForeground } from '../platform/appForeground';

const lastShown = createObservableStore(0);

/**
 * Time when the user last returned to a chat, so that its cards can refetch. Uses
 * `performance.now()`, which ignores changes of the clock.
 */
export const chatOnScreen = {
  get: lastShown.getSnapshot,
  subscribe: lastShown.subscribe,
  mark: () => lastShown.set(performance.now()),
};

/** For chat screens: updates `chatOnScreen` when the user returns. */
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
