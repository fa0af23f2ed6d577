import { useEffect, useState } from 'react';

import { startOfToday, subscribeToday } from '../platform/today';

export const INBOX_POLL_INTERVAL_MS = 15_000;
export const ACTIVITY_POLL_INTERVAL_MS = 60_000;

/** Returns the start of the current day, which the time labels of rows depend on. */
export function useInboxDay(isInFront: boolean): number {
  const [day, setDay] = useState(startOfToday);
  useEffect(() => {
    if (!isInFront) return;
    const follow = () => setDay(startOfToday());
    follow();
    return subscribeToday(follow);
  }, [isInFront]);
  return day;
}
