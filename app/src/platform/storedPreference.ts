import {
  createObservableStore,
  createSerialQueue,
  type ObservableStore,
} from '@wemblix/client/state';

import { deleteOrEmpty } from './deleteOrEmpty';
import { readStored, writeStored } from './secureStore';

/** A persistent user preference, usable with `useSyncExternalStore`. Subscribing loads it. */
interface StoredPreference<Value>
  extends Pick<ObservableStore<Value>, 'getSnapshot' | 'subscribe'> {
  /**
   * Reads the stored value once, for code that needs it without a subscription or before the first
   * render. Resolves to the current value; never rejects.
   */
  load(): Promise<Value>;
  /** Applies the value at once. Resolves to whether it was stored; never rejects. */
  save(value: Value): Promise<boolean>;
}

interface StoredPreferenceFormat<Value> {
  /** Name of the record in the secure store. */
  name: string;
  /** Parses the stored text; `null` if nothing is stored. */
  read(stored: string | null): Value;
  /** Returns the text to store; `null` deletes the record. */
  write(value: Value): string | null;
}

export function createStoredPreference<Value>({
  name,
  read,
  write,
}: StoredPreferenceFormat<Value>): StoredPreference<Value> {
  const store = createObservableStore(read(null));
  // Serialized: the last choice must be the one that stays stored.
  const inTurn = createSerialQueue(Number.POSITIVE_INFINITY);
  let chosen = false;
  let loading: Promise<Value> | undefined;

  const readChoice = async () => {
    try {
      const stored = await readStored(name);
      // The user has changed the value during the read.
      if (!chosen) store.set(read(stored || null));
    } catch {
      loading = undefined;
    }
    return store.getSnapshot();
  };

  const load = () => {
    loading ??= readChoice();
    return loading.then(store.getSnapshot);
  };

  return {
    getSnapshot: store.getSnapshot,
    subscribe(listener) {
      void load();
      return store.subscribe(listener);
    },
    load,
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
