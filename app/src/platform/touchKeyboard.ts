/** Does the focus in a field bring up a keyboard that covers half of the screen? */
export const hasTouchKeyboard = (): boolean => true;
