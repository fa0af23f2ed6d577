import { isUnreachableStatus } from '@wemblix/client/server';
import { createObservableStore } from '@wemblix/client/state';

const reachable = createObservableStore(true);

/** Whether the last that was heard of the server was an answer. */
export const isServerReachable = reachable.getSnapshot;

/** Calls the listener after each change, until the returned function is called. */
export const subscribeServerReachable = reachable.subscribe;

/**
 * A gateway may respond in place of a server that it can't reach, which is a failure of the call. It may
 * also want a login: that status does not tell who has responded.
 */
export function noteServerAnswer(status: number): void {
  if (status !== 401 && !isUnreachableStatus(status)) note(true);
}

export const noteServerUnreachable = (): void => note(false);

function note(isAnswer: boolean) {
  reachable.set(isAnswer);
  settle();
}

// A server that answers some requests and fails at others comes and goes with each of them. Screens
// load anew once it is back, and would ask it for ever more: they hear of a return now and then only.

const RETURN_PAUSE_MS = 5000;
const steady = createObservableStore(true);
let lastReturn = Number.NEGATIVE_INFINITY;
let returning: ReturnType<typeof setTimeout> | undefined;

/** The same for screens, which load anew when the server is back. */
export const steadyReachable = { get: steady.getSnapshot, subscribe: steady.subscribe };

function settle() {
  clearTimeout(returning);
  const isBack = isServerReachable();
  if (isBack === steady.getSnapshot()) return;
  const wait = isBack ? lastReturn + RETURN_PAUSE_MS - performance.now() : 0;
  if (wait > 0) {
    returning = setTimeout(settle, wait);
    return;
  }
  if (isBack) lastReturn = performance.now();
  steady.set(isBack);
}

/** What loads because the server is back has failed, or timed out, by then. */
const RELAPSE_MS = 10_000;
const LONGEST_PAUSE_MS = 60_000;

/**
 * Tells when the server is back, until the returned function is called. What loads then may be the very
 * thing that the server fails at: if it is gone again at once, the next return is told later and later.
 */
export function onServerReturn(tell: () => void): () => void {
  let toldAt = Number.NEGATIVE_INFINITY;
  let pause = RETURN_PAUSE_MS;
  let isJustTold = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const tellNow = () => {
    toldAt = performance.now();
    isJustTold = true;
    tell();
  };
  const unsubscribe = steady.subscribe(() => {
    clearTimeout(timer);
    const sinceTold = performance.now() - toldAt;
    if (steady.getSnapshot()) {
      if (sinceTold >= pause) tellNow();
      else timer = setTimeout(tellNow, pause - sinceTold);
    } else if (isJustTold) {
      isJustTold = false;
      pause = sinceTold < RELAPSE_MS ? Math.min(2 * pause, LONGEST_PAUSE_MS) : RETURN_PAUSE_MS;
    }
  });
  return () => {
    unsubscribe();
    clearTimeout(timer);
  };
}
