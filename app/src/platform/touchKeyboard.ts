/** Does a field in this browser bring up a keyboard that covers half of the screen? */
export const hasTouchKeyboard = (): boolean => matchMedia('(pointer: coarse)').matches;
