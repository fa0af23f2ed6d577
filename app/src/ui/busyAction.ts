import { errorText } from '@wemblix/client/server';
import { useRef, useState } from 'react';

import { useOfflineError } from './offlineError';

/**
 * Returned by a task that closes the screen: the action stays busy, so that further presses are ignored.
 */
export const LEAVING = Symbol('leaving');

interface BusyAction {
  busy: boolean;
  /** Localized error of the last task. */
  error: string | undefined;
  setError: (error: string | undefined) => void;
  /**
   * Runs the task unless another one is running. Resolves to false if the task failed or returned
   * false. `fallback` is the error text if the server returns none.
   */
  run: (task: () => Promise<unknown>, fallback?: string) => Promise<boolean>;
  /** The result of the running task, if there is one; false if it fails. */
  pending: () => Promise<unknown> | undefined;
}

/** Runs one task at a time. Further calls are ignored, even before the next render. */
export function useTask(): BusyAction {
  const running = useRef<Promise<unknown>>(undefined);
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState<string>();

  const end = () => {
    running.current = undefined;
    setBusy(false);
  };
  const run: BusyAction['run'] = (task, fallback) => {
    if (running.current) return Promise.resolve(false);
    setBusy(true);
    setError(undefined);
    const started = (async () => task())();
    running.current = started.then(
      (outcome) => {
        if (outcome !== LEAVING) end();
        return outcome;
      },
      (failure) => {
        setError(errorText(failure, fallback));
        end();
        return false;
      },
    );
    return running.current.then((outcome) => outcome !== false);
  };
  return { busy, error, setError, run, pending: () => running.current };
}

/** Like `useTask`, for a button: clears an "offline" error once the server responds. */
export function useBusyAction(): BusyAction {
  const action = useTask();
  useOfflineError(action.error, () => action.setError(undefined));
  return action;
}
