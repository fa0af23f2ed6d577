import type { headerFonts as nativeFonts } from './headerFonts';

const own = <Weight extends string>(fontWeight: Weight) => ({ fontFamily: 'System', fontWeight });

/** Uses the app's font; the router's default for browsers is a different one. */
export const headerFonts: typeof nativeFonts = {
  regular: own('400'),
  medium: own('500'),
  bold: own('600'),
  heavy: own('700'),
};
