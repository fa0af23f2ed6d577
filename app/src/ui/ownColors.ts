import type { ViewStyle } from 'react-native';

/** Keeps colors that carry information: in high-contrast mode, browsers replace all others. */
export const ownColors = { forcedColorAdjust: 'none' } as ViewStyle;
