// The browser build has no over-the-air updates: a reload loads the newest version.

export const takesUpdates = (): boolean => false;

export const updateCreatedAt = (): Date | null => null;

export const downloadUpdate = async (): Promise<boolean> => false;

export const restartIntoUpdate = async (): Promise<void> => globalThis.location.reload();
