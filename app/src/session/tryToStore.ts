import { writeStored } from '../platform/secureStore';

/** False when the device refused, and the old value stays. */
export const tryToStore = (name: string, value: string): Promise<boolean> =>
  writeStored(name, value).then(
    () => true,
    () => false,
  );
