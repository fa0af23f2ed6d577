import type { headerFonts as nativeFonts } from './headerFonts';

const own = <Weight extends string>(fontWeight: Weight) => ({ fontFamily: 'System', fontWeight });

/** That of all other text, in place of one that the router chooses for browsers. */
export const headerFonts: typeof nativeFonts = {
  regular: own('400'),
  medium: own('500'),
  bold: own('600'),
  heavy: own('700'),
};
