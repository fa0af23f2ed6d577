import { useEffect, useState } from 'react';

import { isAvatarScrolling } from './animationClock';
import { useIsInList, useOnScreen } from './avatarVisibility';

/** Creating a moving avatar takes long on slow phones, so lists do this for one at a time. */
const STEP_MS = 50;

const waiting = new Set<() => void>();
let timer: ReturnType<typeof setTimeout> | undefined;

function startNext() {
  const [start] = waiting;
  if (start && !isAvatarScrolling()) {
    waiting.delete(start);
    start();
  }
  if (waiting.size > 0) timer = setTimeout(startNext, STEP_MS);
}

/**
 * Returns whether an avatar may start to move. In lists, which must scroll smoothly, it shows a
 * still drawing until it is visible and the list has come to rest.
 */
export function useMayMove(): boolean {
  const isInList = useIsInList();
  const isOnScreen = useOnScreen();
  const [hasStarted, setStarted] = useState(!isInList);
  useEffect(() => {
    if (hasStarted || !isOnScreen) return;
    const start = () => setStarted(true);
    waiting.add(start);
    clearTimeout(timer);
    timer = setTimeout(startNext, STEP_MS);
    return () => {
      waiting.delete(start);
    };
  }, [hasStarted, isOnScreen]);
  return hasStarted;
}
