/** Those who want to hear of something. Who comes or goes while they are told changes nothing then. */
export function createListeners<News extends unknown[] = []>() {
  type Listener = (...news: News) => void;
  const listeners = new Set<Listener>();
  return {
    /** Calls the listener each time, until the returned function is called. */
    subscribe(listener: Listener): () => void {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    tell(...news: News): void {
      for (const listener of [...listeners]) listener(...news);
    },
  };
}
