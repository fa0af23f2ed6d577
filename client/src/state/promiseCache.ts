export interface KeyedPromiseCache<Value> {
  get(key: string): Promise<Value>;
  forget(key: string): void;
  clear(): void;
  size(): number;
}

/** One load for all who ask for a key. A failed load is forgotten, so that the next one tries again. */
export function createKeyedPromiseCache<Value>(
  load: (key: string) => Promise<Value>,
): KeyedPromiseCache<Value> {
  const results = new Map<string, Promise<Value>>();
  return {
    get(key) {
      const known = results.get(key);
      if (known) return known;
      const result = load(key);
      results.set(key, result);
      result.catch(() => {
        if (results.get(key) === result) results.delete(key);
      });
      return result;
    },
    forget: (key) => void results.delete(key),
    clear: () => results.clear(),
    size: () => results.size,
  };
}
