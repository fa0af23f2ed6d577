/** Browsers don't expose whether a screen reader is running. */
export const useScreenReader = (): boolean => false;
