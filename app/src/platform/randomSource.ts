// Acts when it is loaded: import it bare.
import { getRandomValues, randomUUID } from 'expo-crypto';

// The phone's script engine has no random source of its own: what is named with it would be easy to
// guess.
if (!globalThis.crypto) {
  const source = {
    getRandomValues: (values: Uint8Array<ArrayBuffer>) => getRandomValues(values),
    randomUUID: () => randomUUID(),
  };
  Object.defineProperty(globalThis, 'crypto', { value: source, configurable: true });
}
