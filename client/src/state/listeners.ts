/** A list of event listeners. Changes during `notify` take effect with the next event. */
export function createListeners<Args extends unknown[] = []>() {
  type Listener = (...args: Args) => void;
  const listeners = new Set<Listener>();
  return {
    /** Returns a function that unsubscribes the listener. */
    subscribe(listener: Listener): () => void {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    notify(...args: Args): void {
      for (const listener of [...listeners]) listener(...args);
    },
  };
}
