import { NavigationContext } from 'expo-router/react-navigation';
import { type RefObject, useContext, useEffect, useRef } from 'react';
import type { Text } from 'react-native';

import { isInView } from '../platform/inView';

/** The mounted texts of `AlertText`. */
const shown = new Set<{
  text: string;
  view: RefObject<Text | null>;
  /** Covered screens keep their layout on Android, so that their texts seem to be in view. */
  isCovered: () => boolean;
}>();

/** Makes `isOutOfView` find a text. Pass the returned ref to its component. */
export function useShownError(text: string): RefObject<Text | null> {
  const view = useRef<Text>(null);
  const navigation = useContext(NavigationContext);
  useEffect(() => {
    const own = { text, view, isCovered: () => navigation?.isFocused() === false };
    shown.add(own);
    return () => void shown.delete(own);
  }, [text, navigation]);
  return view;
}

/** Whether the focused screen renders an error, but scrolled away or behind the keyboard. */
export function isOutOfView(error: string): boolean {
  // Some screens show several errors in one text.
  const places = [...shown].filter(({ text, isCovered }) => text.includes(error) && !isCovered());
  return places.length > 0 && !places.some(({ view }) => view.current && isInView(view.current));
}
