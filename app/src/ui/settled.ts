import { useEffect, useState } from 'react';

interface Patience {
  /** How long what is there waits for the rest. */
  patienceMs: number;
  /** The time runs from then on; at once where nothing is said. */
  isRunning?: boolean;
}

/**
 * Whether everything has arrived that decides where the rows stand. It stays true, and does not wait
 * for ever: a row that comes late would move the others under a finger.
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
