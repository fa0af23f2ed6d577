import { useEffect, useRef, useState } from 'react';

/** Each drawing takes a web view and a library of its own: more at once would hold up the app. */
const MOST_AT_ONCE = 3;

const waiting = new Set<() => void>();
let drawing = 0;

function beginNext() {
  for (const begin of waiting) {
    if (drawing >= MOST_AT_ONCE) return;
    waiting.delete(begin);
    drawing += 1;
    begin();
  }
}

/** Begins as soon as there is a place. The returned function gives up the place, or the wait for it. */
function takePlace(begin: () => void): () => void {
  let hasPlace = false;
  const start = () => {
    hasPlace = true;
    begin();
  };
  waiting.add(start);
  beginNext();
  return () => {
    waiting.delete(start);
    if (!hasPlace) return;
    hasPlace = false;
    drawing -= 1;
    beginNext();
  };
}

/**
 * `isBegun` once `subject` may be drawn, `isBusy` until `finish` is called: then others follow. A
 * subject that is no longer wanted has to wait for another turn.
 */
export function useDrawingTurn(isWanted: boolean, subject: string) {
  const [turn, setTurn] = useState<{ subject: string; isBusy: boolean }>();
  const leave = useRef<() => void>(undefined);
  useEffect(() => {
    if (!isWanted) return;
    leave.current = takePlace(() => setTurn({ subject, isBusy: true }));
    return () => {
      leave.current?.();
      setTurn(undefined);
    };
  }, [isWanted, subject]);
  const isBegun = isWanted && turn?.subject === subject;
  return {
    isBegun,
    isBusy: isBegun && turn.isBusy,
    finish() {
      leave.current?.();
      setTurn((now) => (now?.subject === subject ? { subject, isBusy: false } : now));
    },
  };
}
