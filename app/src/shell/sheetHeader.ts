/** Header options of a sheet: it is pulled away by its handle. */
export const sheetHeader = { headerShown: false } as const;
