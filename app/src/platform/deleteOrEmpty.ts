import { deleteStored, writeStored } from './secureStore';

/**
 * Removes a record. Where the device refuses, `emptyValue` is written over it: it must read as
 * nothing stored. False when neither worked, and the old value may still be there.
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
