import { useSyncExternalStore } from 'react';

import { subscribeAppState } from './appForeground';

export const startOfToday = () => new Date().setHours(0, 0, 0, 0);

/** Calls the listener whenever another day may have begun, until the returned function is called. */
export function subscribeToday(listener: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const waitForMidnight = () => {
    clearTimeout(timer);
    // The calendar knows how long the day is.
    timer = setTimeout(follow, new Date().setHours(24, 0, 0, 0) - Date.now());
  };
  const follow = () => {
    listener();
    waitForMidnight();
  };
  waitForMidnight();
  // A phone that sleeps lets no time pass.
  const unsubscribe = subscribeAppState(follow);
  return () => {
    clearTimeout(timer);
    unsubscribe();
  };
}

/** The start of the current day. */
export const useToday = (): number => useSyncExternalStore(subscribeToday, startOfToday);
