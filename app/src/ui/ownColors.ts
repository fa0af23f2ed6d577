import type { ViewStyle } from 'react-native';

/** For what only its colours tell apart: in high contrast, browsers replace those of everything else. */
export const ownColors = { forcedColorAdjust: 'none' } as ViewStyle;
