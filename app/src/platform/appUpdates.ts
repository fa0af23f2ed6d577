import * as Updates from 'expo-updates';

/** Whether this build takes new scripts over the air; one under development does not. */
export const takesUpdates = (): boolean => Updates.isEnabled;

/** When the running script was made; null in a build without updates. */
export const updateCreatedAt = (): Date | null => Updates.createdAt;

/** Fetches a newer script, which runs from the next start on. False when there is none. */
export async function downloadUpdate(): Promise<boolean> {
  if (!Updates.isEnabled) return false;
  if (!(await Updates.checkForUpdateAsync()).isAvailable) return false;
  await Updates.fetchUpdateAsync();
  return true;
}

export const restartIntoUpdate = (): Promise<void> => Updates.reloadAsync();
