import { useRef } from 'react';

/** How long after a tap the next one may be the second half of a double one. */
const SECOND_TAP_MS = 700;

/** For buttons that come to stand where another one was just pressed: a double tap meets both. */
export function useSecondTapGuard() {
  // Not 0, which is when the app started.
  const tappedAt = useRef(Number.NEGATIVE_INFINITY);
  return {
    noteTap() {
      tappedAt.current = performance.now();
    },
    unlessSecondTap(action: () => void) {
      if (performance.now() - tappedAt.current > SECOND_TAP_MS) action();
    },
  };
}
