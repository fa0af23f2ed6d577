import { unloadAsync } from 'expo-font';

import { Ionicons } from './libraries';

const PAUSE_MS = 2000;

/**
 * A browser asks for a font only once: after a lost request every icon would stay an empty box. Call it
 * before the first icon is drawn, which waits for that one request otherwise.
 */
export function keepIconFont(): void {
  Ionicons.loadFont().catch(() => {
    setTimeout(() => void unloadAsync(Ionicons.getFontFamily()).then(keepIconFont), PAUSE_MS);
  });
}
