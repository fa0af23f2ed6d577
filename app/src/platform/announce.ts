import { AccessibilityInfo } from 'react-native';

/** Has a screen reader say what nothing on the screen shows. */
export const announce = (text: string): void => AccessibilityInfo.announceForAccessibility(text);
