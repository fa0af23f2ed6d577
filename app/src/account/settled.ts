import { useEffect, useState } from 'react';

const PATIENCE_MS = 1000;

/**
 * Whether everything has arrived that decides where the rows stand. It stays true, and does not wait
 * for ever: a row that comes late would move the others under a finger.
 */
export function useSettled(isComplete: boolean): boolean {
  const [isSettled, setSettled] = useState(isComplete);
  if (isComplete && !isSettled) setSettled(true);
  useEffect(() => {
    const timer = setTimeout(() => setSettled(true), PATIENCE_MS);
    return () => clearTimeout(timer);
  }, []);
  return isSettled;
}
