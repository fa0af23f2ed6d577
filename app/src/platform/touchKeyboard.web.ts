/**
 * Infers the keyboard from a primary pointer that is coarse, like a finger.
 */
export const hasTouchKeyboard = (): boolean => matchMedia('(pointer: coarse)').matches;
