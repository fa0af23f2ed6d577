import { useLayoutEffect, useRef } from 'react';

/** Android reports a pressed key up to this time after the text that it has changed. */
const KEY_DELAY_MS = 50;
/** Keyboards repeat a key that is held down at least this often. */
const KEY_REPEAT_MS = 120;

/**
 * Returns a function to call whenever Backspace is pressed: whether the field was already empty.
 * Otherwise, the press that deletes the last letter would seem to be made in an empty field. While
 * the key is held down after that, the function returns false.
 */
export function useWasEmpty(text: string): () => boolean {
  const deletedAt = useRef(Number.NEGATIVE_INFINITY);
  const emptySince = useRef(Number.POSITIVE_INFINITY);
  const isEmpty = text === '';
  useLayoutEffect(() => {
    emptySince.current = isEmpty ? performance.now() : Number.POSITIVE_INFINITY;
  }, [isEmpty]);
  return () => {
    const now = performance.now();
    const wasEmpty = now - emptySince.current > KEY_DELAY_MS;
    if (wasEmpty && now - deletedAt.current > KEY_REPEAT_MS) return true;
    deletedAt.current = now;
    return false;
  };
}
