import { useEffect } from 'react';
import { AccessibilityInfo } from 'react-native';

/** Makes screen readers read out a text that isn't on the screen. */
export const announce = (text: string): void => AccessibilityInfo.announceForAccessibility(text);

/**
 * Makes screen readers read out a visible text when it mounts and whenever it changes. Android
 * doesn't read out live regions that have just mounted; browsers do.
 *
 * For browsers, set `aria-live` on the text itself: React Native ignores it there, so nothing is
 * read twice. A view with `role="alert"` also needs `importantForAccessibility="no"`, or else
 * Android reads its whole content before each part.
 */
export function useSaidAloud(text: string | false | null | undefined): void {
  useEffect(() => {
    if (text) announce(text);
  }, [text]);
}
