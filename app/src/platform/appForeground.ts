import { useSyncExternalStore } from 'react';
import { AppState, type AppStateStatus } from 'react-native';

/** A notification shade or a system dialog over the app ("inactive") does not take it to the background. */
export const isForegroundState = (state: AppStateStatus): boolean => state !== 'background';

export const isAppInForeground = (): boolean => isForegroundState(AppState.currentState);

/** Calls the listener with each new state, until the returned function is called. */
export function subscribeAppState(listener: (state: AppStateStatus) => void): () => void {
  const subscription = AppState.addEventListener('change', listener);
  return () => subscription.remove();
}

export const useAppForeground = (): boolean =>
  useSyncExternalStore(subscribeAppState, isAppInForeground);

/** Resolves at once while the app is in front, else when it comes back. */
export const whenInForeground = (): Promise<void> =>
  new Promise((resolve) => {
    if (isAppInForeground()) return resolve();
    const unsubscribe = subscribeAppState((state) => {
      if (!isForegroundState(state)) return;
      unsubscribe();
      resolve();
    });
  });
