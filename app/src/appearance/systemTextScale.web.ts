// react-native-web always reports 1. Mobile browsers set the font scale as this CSS property.
const textSizeAdjust = () =>
  getComputedStyle(document.documentElement).getPropertyValue('text-size-adjust');

export const useTextScale = (): number => Number.parseFloat(textSizeAdjust()) / 100 || 1;

export const useInlineBoxScale = (): number => 1;

/** Not needed: browsers limit the scale themselves, and react-native-web can't be patched. */
export function adaptTexts(): void {}
