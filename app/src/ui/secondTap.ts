import { useRef } from 'react';

/** How long after a tap the next one may be the second half of a double one. */
const SECOND_TAP_MS = 700;
/** How long after buttons have moved a finger may still be on its way to where one of them was. */
const TAP_UNDER_WAY_MS = 300;

/** For buttons that come to stand where another one was: taps that were meant for that meet them. */
export function useSecondTapGuard() {
  // Not 0, which is when the app started.
  const guardedUntil = useRef(Number.NEGATIVE_INFINITY);
  const guardFor = (ms: number) => {
    guardedUntil.current = Math.max(guardedUntil.current, performance.now() + ms);
  };
  return {
    noteTap: () => guardFor(SECOND_TAP_MS),
    noteMove: () => guardFor(TAP_UNDER_WAY_MS),
    unlessSecondTap(action: () => void) {
      if (performance.now() > guardedUntil.current) action();
    },
  };
}
