import { useIsFocused } from 'expo-router';
import { useEffect, useEffectEvent } from 'react';

import { rpc } from './procedureCall';
import { steadyReachable } from './reachability';
import { useServerReachable } from './serverReachable';

const INTERVAL_MS = 5000;

let waiting = 0;
let timer: ReturnType<typeof setInterval> | undefined;

/**
 * Keeps asking whether the server is back, as long as anybody waits for it: each answer is noted, and
 * whoever follows that hears of it. One question serves all.
 */
function useServerWatch(isWaiting: boolean): void {
  useEffect(() => {
    if (!isWaiting) return;
    waiting += 1;
    timer ??= setInterval(() => void rpc('health').catch(() => {}), INTERVAL_MS);
    return () => {
      waiting -= 1;
      if (waiting > 0) return;
      clearInterval(timer);
      timer = undefined;
    };
  }, [isWaiting]);
}

/** Tells when the server is back with this screen in front: what it shows may be old, or missing. */
export function useServerReturn(onReturn: () => void): void {
  const isFocused = useIsFocused();
  const isReachable = useServerReachable();
  useServerWatch(isFocused && !isReachable);
  const tell = useEffectEvent(onReturn);
  useEffect(() => {
    if (!isFocused) return;
    return steadyReachable.subscribe(() => {
      if (steadyReachable.get()) tell();
    });
  }, [isFocused]);
}
