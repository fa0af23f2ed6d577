/** Header options of a sheet: it is pulled away by its handle. */
export const sheetHeaderOptions = { headerShown: false } as const;
