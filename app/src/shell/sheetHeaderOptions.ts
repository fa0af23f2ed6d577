/** Header options of sheets, which are closed by dragging. */
export const sheetHeaderOptions = { headerShown: false } as const;
/** Android draws none. */
export const hasOwnSheetHandle = true;
