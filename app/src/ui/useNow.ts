import { serverNow } from '@wemblix/client/state';
import { useEffect, useState } from 'react';

import { subscribeAppState } from '../platform/appForeground';

const MINUTE_MS = 60_000;

/** Returns the current time, corrected by the server's clock and updated every minute. */
export function useNow(): number {
  const [now, setNow] = useState(serverNow);
  useEffect(() => {
    const update = () => setNow(serverNow());
    const timer = setInterval(update, MINUTE_MS);
    // Timers stop while the device sleeps.
    const unsubscribe = subscribeAppState(update);
    return () => {
      clearInterval(timer);
      unsubscribe();
    };
  }, []);
  return now;
}
