// A page is as new as its last load: the browser build takes no updates over the air.

export const takesUpdates = (): boolean => false;

export const updateCreatedAt = (): Date | null => null;

export const downloadUpdate = async (): Promise<boolean> => false;

export const restartIntoUpdate = async (): Promise<void> => globalThis.location.reload();
