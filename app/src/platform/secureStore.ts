import * as SecureStore from 'expo-secure-store';

// Record names may only contain letters, digits, ".", "-" and "_".

export const readStored = (name: string): Promise<string | null> => SecureStore.getItemAsync(name);

export const writeStored = (name: string, value: string): Promise<void> =>
  SecureStore.setItemAsync(name, value);

export const deleteStored = (name: string): Promise<void> => SecureStore.deleteItemAsync(name);

/** Blocks the JavaScript thread while the value is decrypted: only for the first render. */
export const readStoredNow = (name: string): string | null => SecureStore.getItem(name);

export const writeStoredNow = (name: string, value: string): void =>
  SecureStore.setItem(name, value);
