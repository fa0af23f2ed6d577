import type { RefObject } from 'react';
import type { View } from 'react-native';

/** Android closes overlays with its back button. */
export function useCoverKeys(_cover: RefObject<View | null>, _close: () => void): void {}
