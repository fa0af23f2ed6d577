import { writeStored } from '../platform/secureStore';

/** Resolves to false if the write fails, which keeps the old value. */
export const tryToStore = (name: string, value: string): Promise<boolean> =>
  writeStored(name, value).then(
    () => true,
    () => false,
  );
