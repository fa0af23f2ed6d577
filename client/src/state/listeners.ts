/** Those who want to hear of something. Who comes or goes while they are told changes nothing then. */
export function createListeners() {
  const listeners = new Set<() => void>();
  return {
    /** Calls the listener each time, until the returned function is called. */
    subscribe(listener: () => void): () => void {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    tell(): void {
      for (const listener of [...listeners]) listener();
    },
  };
}
