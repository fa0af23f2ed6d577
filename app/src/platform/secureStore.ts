import * as SecureStore from 'expo-secure-store';

// Names of records hold letters, digits, ".", "-" and "_"; the device refuses any other.

export const readStored = (name: string): Promise<string | null> => SecureStore.getItemAsync(name);

export const writeStored = (name: string, value: string): Promise<void> =>
  SecureStore.setItemAsync(name, value);

export const deleteStored = (name: string): Promise<void> => SecureStore.deleteItemAsync(name);

/** Blocks the app while the device decrypts: for the few records needed before it can draw. */
export const readStoredNow = (name: string): string | null => SecureStore.getItem(name);

export const writeStoredNow = (name: string, value: string): void =>
  SecureStore.setItem(name, value);
