import { errorText } from '@wemblix/client/server';
import { useRef, useState } from 'react';

import { useOfflineError } from './offlineError';

/** Returned by a task that closes the screen: it takes no more presses on its way out. */
export const LEAVING = Symbol('leaving');

interface BusyAction {
  busy: boolean;
  /** Why the last task failed, in the user's words. */
  error: string | undefined;
  setError: (error: string | undefined) => void;
  /**
   * Runs the task unless one is still running. Resolves to false if it failed or returned false. The
   * fallback is the error text where the server gives none.
   */
  run: (task: () => Promise<unknown>, fallback?: string) => Promise<boolean>;
  /** What the running task resolves to, if there is one: false if it fails. */
  pending: () => Promise<unknown> | undefined;
}

/** One press, one request: a second press does nothing, even before the next render. */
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

/** The same for a button: an error that only says "offline" goes once the server answers. */
export function useBusyAction(): BusyAction {
  const action = useTask();
  useOfflineError(action.error, () => action.setError(undefined));
  return action;
}
