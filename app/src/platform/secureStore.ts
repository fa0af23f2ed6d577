import * as SecureStore from 'expo-secure-store';

// Android encrypts and decrypts each value in its key store, on the thread that also starts all
// requests. Values are therefore kept in memory, and unchanged ones aren't written again.
//
// Record names may only contain letters, digits, ".", "-" and "_".

type Value = string | null;

/** Result of the last operation on each record; undefined if it failed, so the value is unknown. */
const values = new Map<string, Promise<Value | undefined>>();

/** Operations on the same record run one after the other. */
function next(name: string, operate: (known?: Value) => Promise<Value>): Promise<Value> {
  const result = (values.get(name) ?? Promise.resolve(undefined)).then(operate);
  values.set(
    name,
    result.catch(() => undefined),
  );
  return result;
}

/** Key stores fail for moments, and without its session, the app would ask the user to sign in. */
const RETRY_DELAYS_MS = [100, 400];

async function decrypt(name: string): Promise<Value> {
  for (const delay of RETRY_DELAYS_MS) {
    try {
      return await SecureStore.getItemAsync(name);
    } catch {
      await new Promise((resolve) => setTimeout(resolve, delay));
    }
  }
  return SecureStore.getItemAsync(name);
}

export const readStored = (name: string): Promise<string | null> =>
  next(name, async (known) => (known === undefined ? decrypt(name) : known));

export async function writeStored(name: string, value: string): Promise<void> {
  await next(name, async (known) => {
    if (known !== value) await SecureStore.setItemAsync(name, value);
    return value;
  });
}

/** Always deletes: after an error, Android reads a record as missing that is still on disk. */
export async function deleteStored(name: string): Promise<void> {
  await next(name, async () => {
    await SecureStore.deleteItemAsync(name);
    return null;
  });
}

/** Blocks the JavaScript thread while the value is decrypted: only for the first render. */
export const readStoredNow = (name: string): string | null => SecureStore.getItem(name);

export function writeStoredNow(name: string, value: string): void {
  values.delete(name);
  SecureStore.setItem(name, value);
}
