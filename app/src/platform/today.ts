import { useSyncExternalStore } from 'react';

import { subscribeAppState } from './appForeground';

export const startOfToday = () => new Date().setHours(0, 0, 0, 0);

/** Subscribes to the start of a new day. Returns the unsubscribe function. */
export function subscribeToday(listener: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const waitForMidnight = () => {
    clearTimeout(timer);
    // `setHours` handles days of 23 and 25 hours.
    timer = setTimeout(update, new Date().setHours(24, 0, 0, 0) - Date.now());
  };
  const update = () => {
    listener();
    waitForMidnight();
  };
  waitForMidnight();
  // Timers are suspended while the phone sleeps.
  const unsubscribe = subscribeAppState(update);
  return () => {
    clearTimeout(timer);
    unsubscribe();
  };
}

export const useToday = (): number => useSyncExternalStore(subscribeToday, startOfToday);

const timeZoneOffset = () => new Date().getTimezoneOffset();

/** Rerenders when the device has changed its time zone. */
export const useTimeZone = (): number => useSyncExternalStore(subscribeAppState, timeZoneOffset);
