import { useRef } from 'react';

/** A tap within this time may be the second one of a double tap. */
const SECOND_TAP_MS = 700;
/** A tap within this time after a layout change may be meant for another button. */
const TAP_UNDER_WAY_MS = 300;

/** For buttons that appear in place of another one: ignores taps that were meant for that. */
export function useSecondTapGuard() {
  // Not 0, which is the app's start.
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
