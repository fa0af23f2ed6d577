import { errorText } from '@wemblix/client/server';
import { useRef, useState } from 'react';

import { useOfflineError } from './offlineError';

/** What a task gives when it leads to another screen: this one takes no more presses on its way out. */
export const LEAVING = Symbol('leaving');

interface BusyAction {
  busy: boolean;
  /** Why the last task failed, in the user's words, as long as it holds. */
  error: string | undefined;
  setError: (error: string | undefined) => void;
  /**
   * Runs the task unless one still runs, and tells whether it has worked. The fallback names the action
   * that failed.
   */
  run: (task: () => Promise<unknown>, fallback?: string) => Promise<boolean>;
}

/** One press, one request: a second press while it runs does nothing, even before the next drawing. */
export function useBusyAction(): BusyAction {
  const isRunning = useRef(false);
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState<string>();
  useOfflineError(error, () => setError(undefined));

  const end = () => {
    isRunning.current = false;
    setBusy(false);
  };
  const run: BusyAction['run'] = (task, fallback) => {
    if (isRunning.current) return Promise.resolve(false);
    isRunning.current = true;
    setBusy(true);
    setError(undefined);
    const started = (async () => task())();
    return started.then(
      (outcome) => {
        if (outcome !== LEAVING) end();
        return true;
      },
      (failure) => {
        setError(errorText(failure, fallback));
        end();
        return false;
      },
    );
  };
  return { busy, error, setError, run };
}
