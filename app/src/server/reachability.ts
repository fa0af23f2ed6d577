import { isUnreachableStatus } from '@wemblix/client/server';
import { createObservableStore } from '@wemblix/client/state';
import { useSyncExternalStore } from 'react';

const reachable = createObservableStore(true);

/** Whether the last request reached the server. */
export const isServerReachable = reachable.getSnapshot;

export const subscribeServerReachable = reachable.subscribe;

/**
 * Ignores responses of a gateway that can't reach the server, and 401, which a gateway may send to
 * request a login.
 */
export function noteServerAnswer(status: number): void {
  if (status !== 401 && !isUnreachableStatus(status)) note(true);
}

export const noteServerUnreachable = (): void => note(false);

function note(isReachable: boolean) {
  reachable.set(isReachable);
  updateSteady();
}

// If a server fails only some requests, its reachability changes with each of them. Screens refetch
// when the server is reachable again, which would never end: `steadyReachable` throttles that.

const RETURN_PAUSE_MS = 5000;
const steady = createObservableStore(true);
let lastReturn = Number.NEGATIVE_INFINITY;
let returning: ReturnType<typeof setTimeout> | undefined;

/** Throttled reachability, for screens that refetch when the server is reachable again. */
export const steadyReachable = { get: steady.getSnapshot, subscribe: steady.subscribe };

/** Rerenders when the throttled reachability of the server changes. */
export const useServerReachable = (): boolean =>
  useSyncExternalStore(steadyReachable.subscribe, steadyReachable.get);

function updateSteady() {
  clearTimeout(returning);
  const isBack = isServerReachable();
  if (isBack === steady.getSnapshot()) return;
  const wait = isBack ? lastReturn + RETURN_PAUSE_MS - performance.now() : 0;
  if (wait > 0) {
    returning = setTimeout(updateSteady, wait);
    return;
  }
  if (isBack) lastReturn = performance.now();
  steady.set(isBack);
}

/** A refetch triggered by the server's return has failed or timed out after this time. */
const RELAPSE_MS = 10_000;
const LONGEST_PAUSE_MS = 60_000;

/**
 * Calls back when the server is reachable again, until the returned function is called. The refetch
 * may itself cause the failure: if the server becomes unreachable right after the callback, the
 * next one is delayed with exponential backoff.
 */
export function onServerReturn(onReturn: () => void): () => void {
  let calledAt = Number.NEGATIVE_INFINITY;
  let pause = RETURN_PAUSE_MS;
  let hasCalled = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const callNow = () => {
    calledAt = performance.now();
    hasCalled = true;
    onReturn();
  };
  const unsubscribe = steady.subscribe(() => {
    clearTimeout(timer);
    const sinceCall = performance.now() - calledAt;
    if (steady.getSnapshot()) {
      if (sinceCall >= pause) callNow();
      else timer = setTimeout(callNow, pause - sinceCall);
    } else if (hasCalled) {
      hasCalled = false;
      pause = sinceCall < RELAPSE_MS ? Math.min(2 * pause, LONGEST_PAUSE_MS) : RETURN_PAUSE_MS;
    }
  });
  return () => {
    unsubscribe();
    clearTimeout(timer);
  };
}
