/** Whether `onLayout` reports each new position, and not only a new size. */
export const reportsNewPositions = true;
