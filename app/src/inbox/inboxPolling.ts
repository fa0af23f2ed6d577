import { useEffect, useState } from 'react';

import { startOfToday, subscribeToday } from '../platform/today';

export const INBOX_POLL_INTERVAL_MS = 15_000;
export const ACTIVITY_POLL_INTERVAL_MS = 60_000;

/** The start of the current day, by which rows word their times. */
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
