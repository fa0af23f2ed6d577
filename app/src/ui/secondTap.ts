import { useLayoutEffect, useRef } from 'react';

import { useScreenReader } from '../platform/screenReader';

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

let listMovedAt = Number.NEGATIVE_INFINITY;

/** Call when a list scrolls by itself, which moves its buttons. */
export function noteListMoved() {
  listMovedAt = performance.now();
}

/**
 * For buttons in such a list whose actions can't be undone: ignores taps right after that, since
 * they were meant for another button.
 */
export function useMovedListGuard(): (action: () => void) => void {
  // Screen readers press the selected button, wherever it is.
  const isHeard = useScreenReader();
  return (action) => {
    if (isHeard || performance.now() - listMovedAt > SECOND_TAP_MS) action();
  };
}
