import type { RefObject } from 'react';
import type { View } from 'react-native';

/** A phone's way back closes what covers a screen. */
export function useCoverKeys(_cover: RefObject<View | null>, _close: () => void): void {}
