import { abortableDelay, captureSession, errorText } from '@wemblix/client/server';
import { NavigationContext } from 'expo-router/react-navigation';
import { useContext, useEffect, useRef, useState } from 'react';

import { getLatestAnswer, showAlert } from '../platform/alerts';
import { useOfflineError } from './offlineError';
import { isOutOfView } from './shownErrors';

/**
 * Returned by a task that closes the screen: the action stays busy, so that further presses are ignored.
 */
export const LEAVING = Symbol('leaving');

/** Title of tasks whose errors are only relevant on their screen, for example those that load data. */
export const NO_ALERT = null;

/**
 * Resolves to false if the task failed or returned false. `failure` is the error text if the server
 * returns none. `title` is that of the alert, by default `failure`.
 */
export type RunTask = (
  task: () => Promise<unknown>,
  failure?: string,
  title?: string | typeof NO_ALERT,
) => Promise<boolean>;

interface BusyAction {
  busy: boolean;
  /** Localized error of the last task. */
  error: string | undefined;
  setError: (error: string | undefined) => void;
  /** Runs the task unless another one is running. */
  run: RunTask;
  /** Runs a task that may overlap with others, and doesn't change `busy`. */
  runAlongside: RunTask;
  /** The result of the running task, if there is one; false if it fails. */
  pending: () => Promise<unknown> | undefined;
}

/**
 * Runs one task at a time. Further calls are ignored, even before the next render. If the user has left the
 * screen when a task fails, its error is shown in an alert.
 */
export function useTask(): BusyAction {
  const running = useRef<Promise<unknown>>(undefined);
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState<string>();
  const isVisible = useIsVisible();

  /** Never rejects. */
  const attempt = async (...[task, failure, title = failure]: Parameters<RunTask>) => {
    const isSameSession = captureSession();
    setError(undefined);
    try {
      return await task();
    } catch (cause) {
      const text = errorText(cause, failure);
      if (isVisible()) setError(text);
      else if (title !== NO_ALERT && isSameSession()) void showAlertOnce(text, title);
      return false;
    }
  };
  const run: RunTask = async (...call) => {
    if (running.current) return false;
    setBusy(true);
    const outcome = attempt(...call);
    running.current = outcome;
    const isLeaving = (await outcome) === LEAVING;
    if (!isLeaving) {
      running.current = undefined;
      setBusy(false);
    }
    return (await outcome) !== false;
  };
  return {
    busy,
    error,
    setError,
    run,
    runAlongside: async (...call) => (await attempt(...call)) !== false,
    pending: () => running.current,
  };
}

/** Whether the component is mounted and its screen is focused. Components outside of screens have no focus. */
export function useIsVisible(): () => boolean {
  const navigation = useContext(NavigationContext);
  const isMounted = useRef(false);
  useEffect(() => {
    isMounted.current = true;
    return () => {
      isMounted.current = false;
    };
  }, []);
  return () => isMounted.current && (navigation?.isFocused() ?? true);
}

const openAlerts = new Set<string>();

/** Ignores an alert that is already open, since a lost connection can fail several tasks. */
async function showAlertOnce(text: string, title = text) {
  const key = `${title}\n${text}`;
  if (openAlerts.has(key)) return;
  openAlerts.add(key);
  await (title === text ? showAlert(text) : showAlert(title, text));
  openAlerts.delete(key);
}

/** Screens that scroll to their errors have done so after this time. */
const SCROLL_MS = 700;

/**
 * Repeats an error in an alert if the focused screen shows it out of view. If a question is open, its answer may
 * make the error outdated, so this waits for it. Returns a function that cancels this.
 */
export function repeatIfUnseen(error: string): () => void {
  const stop = new AbortController();
  const repeat = async () => {
    let answer: unknown;
    do {
      answer = getLatestAnswer();
      await answer;
      await abortableDelay(SCROLL_MS, stop.signal);
    } while (answer !== getLatestAnswer());
    if (!stop.signal.aborted && isOutOfView(error)) void showAlertOnce(error);
  };
  void repeat();
  return () => stop.abort();
}

/**
 * Like `useTask`, for a button: clears an "offline" error once the server responds, and repeats errors that are
 * out of view in an alert.
 */
export function useBusyAction(): BusyAction {
  const action = useTask();
  const { error } = action;
  useOfflineError(error, () => action.setError(undefined));
  useEffect(() => (error ? repeatIfUnseen(error) : undefined), [error]);
  return action;
}
