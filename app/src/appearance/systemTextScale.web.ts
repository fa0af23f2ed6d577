// react-native-web always says 1. A phone's browser scales texts by this property of the page.
const textSizeAdjust = () =>
  getComputedStyle(document.documentElement).getPropertyValue('text-size-adjust');

export const useTextScale = (): number => Number.parseFloat(textSizeAdjust()) / 100 || 1;

/** The browser holds its own limits, and its toolkit can't be changed. */
export function capTextScaling(): void {}
