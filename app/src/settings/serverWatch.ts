import { useEffect } from 'react';

import { rpc } from '../server/procedureCall';

const INTERVAL_MS = 5000;

let waiting = 0;
let timer: ReturnType<typeof setInterval> | undefined;

/**
 * Keeps asking whether the server is back, as long as anybody waits for it: each answer is noted, and
 * whoever follows that loads again. One question serves all.
 */
export function useServerWatch(isWaiting: boolean): void {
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
