/** Header options of sheets, which are closed by dragging. */
export const sheetHeaderOptions = { headerShown: false } as const;
