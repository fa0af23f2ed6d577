import { type RefObject, useEffect, useRef } from 'react';
import type { Text } from 'react-native';

import { isInView } from '../platform/inView';

/** The mounted texts of `AlertText`. */
const shown = new Set<{ text: string; view: RefObject<Text | null> }>();

/** Makes `isOutOfView` find a text. Pass the returned ref to its component. */
export function useShownError(text: string): RefObject<Text | null> {
  const view = useRef<Text>(null);
  useEffect(() => {
    const own = { text, view };
    shown.add(own);
    return () => void shown.delete(own);
  }, [text]);
  return view;
}

/** Whether an error is rendered, but scrolled away or behind the keyboard. */
export function isOutOfView(error: string): boolean {
  // Some screens show several errors in one text.
  const places = [...shown].filter(({ text }) => text.includes(error));
  return places.length > 0 && !places.some(({ view }) => view.current && isInView(view.current));
}
