// Side-effect module: defines `crypto` on import.
import { getRandomValues, randomUUID } from 'expo-crypto';

// Hermes has no `crypto`. Ids generated without it would be predictable.
if (!globalThis.crypto) {
  const source = {
    getRandomValues: (values: Uint8Array<ArrayBuffer>) => getRandomValues(values),
    randomUUID: () => randomUUID(),
  };
  Object.defineProperty(globalThis, 'crypto', { value: source, configurable: true });
}
