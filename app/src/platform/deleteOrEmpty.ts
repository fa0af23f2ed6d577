import { deleteStored, writeStored } from './secureStore';

/**
 * Deletes a record. If the device refuses, overwrites it with `emptyValue`, which must read as
 * "nothing stored". Resolves to false if both fail and the old value may still be stored.
 */
export async function deleteOrEmpty(name: string, emptyValue = ''): Promise<boolean> {
  try {
    await deleteStored(name);
    return true;
  } catch {
    return writeStored(name, emptyValue).then(
      () => true,
      () => false,
    );
  }
}
