import { createListeners } from './listeners';

/** A value that changes. Its functions fit `useSyncExternalStore` as they stand. */
export interface ObservableStore<Value> {
  getSnapshot(): Value;
  /** Calls the listener after each change, until the returned function is called. */
  subscribe(listener: () => void): () => void;
  /** Listeners hear nothing of a value that is the same as before. */
  set(value: Value): void;
  update(change: (current: Value) => Value): void;
}

export function createObservableStore<Value>(initial: Value): ObservableStore<Value> {
  let current = initial;
  const { subscribe, tell } = createListeners();
  const set = (value: Value) => {
    if (Object.is(value, current)) return;
    current = value;
    tell();
  };
  return {
    getSnapshot: () => current,
    subscribe,
    set,
    update: (change) => set(change(current)),
  };
}
