/** Browsers show a sheet as any other screen: it needs the arrow that leads back. */
export const sheetHeaderOptions = { title: '' } as const;
