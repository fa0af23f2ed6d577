import { useEffect, useRef, useState } from 'react';

/**
 * Each diagram needs a web view and its own copy of the library, so only a few render at a time.
 */
const MAX_CONCURRENT = 3;

const queue = new Set<() => void>();
let activeCount = 0;

function startNext() {
  for (const begin of queue) {
    if (activeCount >= MAX_CONCURRENT) return;
    queue.delete(begin);
    activeCount += 1;
    begin();
  }
}

/**
 * Calls `begin` once a slot is free. The returned function releases the slot or cancels the
 * request.
 */
function acquireSlot(begin: () => void): () => void {
  let hasSlot = false;
  const start = () => {
    hasSlot = true;
    begin();
  };
  queue.add(start);
  startNext();
  return () => {
    queue.delete(start);
    if (!hasSlot) return;
    hasSlot = false;
    activeCount -= 1;
    startNext();
  };
}

/**
 * Limits how many diagrams render concurrently. `isBegun` is true once `subject` may render,
 * `isBusy` until `finish` is called, which releases the slot.
 */
export function useDrawingTurn(isWanted: boolean, subject: string) {
  const [turn, setTurn] = useState<{ subject: string; isBusy: boolean }>();
  const release = useRef<() => void>(undefined);
  useEffect(() => {
    if (!isWanted) return;
    release.current = acquireSlot(() => setTurn({ subject, isBusy: true }));
    return () => {
      release.current?.();
      setTurn(undefined);
    };
  }, [isWanted, subject]);
  const isBegun = isWanted && turn?.subject === subject;
  return {
    isBegun,
    isBusy: isBegun && turn.isBusy,
    finish() {
      release.current?.();
      setTurn((now) => (now?.subject === subject ? { subject, isBusy: false } : now));
    },
  };
}
