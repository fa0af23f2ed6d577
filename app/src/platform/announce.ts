import { useEffect } from 'react';
import { AccessibilityInfo } from 'react-native';

/** Has a screen reader say what nothing on the screen shows. */
export const announce = (text: string): void => AccessibilityInfo.announceForAccessibility(text);

/**
 * Has a screen reader say a text that the screen shows, as soon as it appears and whenever it
 * changes. Browsers do so by themselves for alerts and live regions, but Android is silent about those
 * that have only just appeared. For browsers, put `aria-live` on the text itself: there React Native
 * ignores it, and nothing is said twice. A view with `role="alert"` needs `importantForAccessibility="no"`,
 * or else Android reads all that lies in it before each part.
 */
export function useSaidAloud(text: string | false | null | undefined): void {
  useEffect(() => {
    if (text) announce(text);
  }, [text]);
}
