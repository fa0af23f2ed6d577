/** Whether focusing a field opens an on-screen keyboard. */
export const hasTouchKeyboard = (): boolean => true;
