import { useLayoutEffect, useRef } from 'react';

const SECOND_TAP_MS = 500;

/**
 * For buttons that move or appear when `layout` changes: ignores taps right after that, since they
 * were meant for what was in this place before.
 */
export function useSecondTapGuard(layout: unknown): (action: () => void) => void {
  // Not 0, which is the app's start.
  const changedAt = useRef(Number.NEGATIVE_INFINITY);
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs once the new layout is rendered.
  useLayoutEffect(
    () => () => {
      changedAt.current = performance.now();
    },
    [layout],
  );
  return (action) => {
    if (performance.now() - changedAt.current > SECOND_TAP_MS) action();
  };
}
