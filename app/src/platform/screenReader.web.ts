/** Browsers don't tell, and read a page as it is written. */
export const useScreenReader = (): boolean => false;
