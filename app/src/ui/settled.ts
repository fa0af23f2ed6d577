import { useEffect, useState } from 'react';

interface Patience {
  /** Maximum time to wait for the rest of the data. */
  patienceMs: number;
  /** Starts the timeout; by default immediately. */
  isRunning?: boolean;
}

/**
 * Whether all data that determines the positions of rows has loaded, or the timeout has passed.
 * Stays true. Rendering earlier would move rows while the user taps them.
 */
export function useSettled(
  isComplete: boolean,
  { patienceMs, isRunning = true }: Patience,
): boolean {
  const [isSettled, setSettled] = useState(isComplete);
  if (isComplete && !isSettled) setSettled(true);
  useEffect(() => {
    if (!isRunning) return;
    const timer = setTimeout(() => setSettled(true), patienceMs);
    return () => clearTimeout(timer);
  }, [isRunning, patienceMs]);
  return isSettled;
}
