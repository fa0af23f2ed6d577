import { useIsFocused } from 'expo-router';
import { useEffect, useRef } from 'react';

import { useAppForeground } from '../platform/appForeground';
import { chatOnScreen } from './pageReads';

/** For the screen of a chat: has its page cards read anew when somebody comes back to it. */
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
