/** Browsers are fast enough to start at once. */
export const useMayMove = () => true;
