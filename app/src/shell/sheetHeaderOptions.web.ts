/** Browsers render sheets as normal screens, which need a back button. */
export const sheetHeaderOptions = { title: '' } as const;
export const hasOwnSheetHandle = false;
