import {
  createObservableStore,
  createSerialQueue,
  type ObservableStore,
} from '@wemblix/client/state';

import { deleteOrEmpty } from './deleteOrEmpty';
import { readStored, writeStored } from './secureStore';

/** A choice that the device remembers. Its store functions fit `useSyncExternalStore`. */
interface StoredPreference<Value>
  extends Pick<ObservableStore<Value>, 'getSnapshot' | 'subscribe'> {
  /** Reads the stored choice once and gives the value in force; never fails. */
  load(): Promise<Value>;
  /** In force at once. Resolves to whether the device will remember it; never fails. */
  save(value: Value): Promise<boolean>;
}

interface StoredPreferenceFormat<Value> {
  /** The name of its record in the secure store. */
  name: string;
  /** The value that a stored text means; `null` when nothing is stored. */
  read(stored: string | null): Value;
  /** The text to store; `null` removes the record. */
  write(value: Value): string | null;
}

export function createStoredPreference<Value>({
  name,
  read,
  write,
}: StoredPreferenceFormat<Value>): StoredPreference<Value> {
  const store = createObservableStore(read(null));
  // Never two writes at once: the last choice must be the one left on the device.
  const inTurn = createSerialQueue(Number.POSITIVE_INFINITY);
  let chosen = false;
  let loading: Promise<Value> | undefined;

  const readChoice = async () => {
    try {
      const stored = await readStored(name);
      // A choice made during the read is newer than what was read.
      if (!chosen) store.set(read(stored || null));
    } catch {
      loading = undefined;
    }
    return store.getSnapshot();
  };

  return {
    getSnapshot: store.getSnapshot,
    subscribe: store.subscribe,
    load() {
      loading ??= readChoice();
      return loading.then(store.getSnapshot);
    },
    save(value) {
      chosen = true;
      store.set(value);
      return inTurn(async () => {
        const text = write(value);
        if (text === null) return deleteOrEmpty(name);
        await writeStored(name, text);
        return true;
      }).catch(() => false);
    },
  };
}
