/**
 * In browsers, `onLayout` follows an element's size, not its position.
 */
export const reportsNewPositions = false;
