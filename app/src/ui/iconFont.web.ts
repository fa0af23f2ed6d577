import { unloadAsync } from 'expo-font';

import { Ionicons } from './libraries';

const PAUSE_MS = 2000;

/**
 * Loads the icon font and retries after errors. Browsers would request it only once, and show empty
 * boxes after a failure. Call this before the first icon is rendered.
 */
export function keepIconFont(): void {
  Ionicons.loadFont().catch(() => {
    setTimeout(() => void unloadAsync(Ionicons.getFontFamily()).then(keepIconFont), PAUSE_MS);
  });
}
