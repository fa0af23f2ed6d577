import { useLayoutEffect, useRef } from 'react';

/** Android reports a pressed key up to this time after the text that it has changed. */
const KEY_DELAY_MS = 50;

/**
 * Returns a function for `onKeyPress`: whether the field was empty when the key was pressed. Otherwise,
 * the backspace that deletes the last letter would seem to be pressed in an empty field.
 */
export function useWasEmpty(text: string): () => boolean {
  const emptySince = useRef(Number.POSITIVE_INFINITY);
  const isEmpty = text === '';
  useLayoutEffect(() => {
    emptySince.current = isEmpty ? performance.now() : Number.POSITIVE_INFINITY;
  }, [isEmpty]);
  return () => performance.now() - emptySince.current > KEY_DELAY_MS;
}
