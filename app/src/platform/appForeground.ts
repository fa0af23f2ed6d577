import { useSyncExternalStore } from 'react';
import { AppState, type AppStateStatus } from 'react-native';

/** "inactive" counts as foreground: a notification shade or system dialog covers the app. */
export const isForegroundState = (state: AppStateStatus): boolean => state !== 'background';

export const isAppInForeground = (): boolean => isForegroundState(AppState.currentState);

/** Subscribes to changes of the app state. Returns the unsubscribe function. */
export function subscribeAppState(listener: (state: AppStateStatus) => void): () => void {
  const subscription = AppState.addEventListener('change', listener);
  return () => subscription.remove();
}

export const useAppForeground = (): boolean =>
  useSyncExternalStore(subscribeAppState, isAppInForeground);

/** Resolves once the app is in the foreground, at once if it already is. */
export const whenInForeground = (): Promise<void> =>
  new Promise((resolve) => {
    if (isAppInForeground()) return resolve();
    const unsubscribe = subscribeAppState((state) => {
      if (!isForegroundState(state)) return;
      unsubscribe();
      resolve();
    });
  });
