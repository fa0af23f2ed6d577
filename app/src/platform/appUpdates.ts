import * as Updates from 'expo-updates';

/** Whether this build supports over-the-air updates; development builds don't. */
export const takesUpdates = (): boolean => Updates.isEnabled;

/** Creation time of the running bundle, or null without over-the-air updates. */
export const updateCreatedAt = (): Date | null => Updates.createdAt;

/**
 * Downloads a newer bundle, which is used from the next start on. Resolves to false if there is
 * none.
 */
export async function downloadUpdate(): Promise<boolean> {
  if (!Updates.isEnabled) return false;
  if (!(await Updates.checkForUpdateAsync()).isAvailable) return false;
  await Updates.fetchUpdateAsync();
  return true;
}

export const restartIntoUpdate = (): Promise<void> => Updates.reloadAsync();
