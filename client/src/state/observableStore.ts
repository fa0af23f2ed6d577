import { createListeners } from './listeners';

/** A mutable value. Its functions can be passed to `useSyncExternalStore`. */
export interface ObservableStore<Value> {
  getSnapshot(): Value;
  /** Calls the listener after each change. Returns a function that unsubscribes it. */
  subscribe(listener: () => void): () => void;
  /** Notifies the listeners unless the value is the same, by `Object.is`. */
  set(value: Value): void;
  update(change: (current: Value) => Value): void;
}

export function createObservableStore<Value>(initial: Value): ObservableStore<Value> {
  let current = initial;
  const { subscribe, notify } = createListeners();
  const set = (value: Value) => {
    if (Object.is(value, current)) return;
    current = value;
    notify();
  };
  return {
    getSnapshot: () => current,
    subscribe,
    set,
    update: (change) => set(change(current)),
  };
}
