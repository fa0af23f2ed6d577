export interface KeyedPromiseCache<Value> {
  get(key: string): Promise<Value>;
  /** With a result, only while that is the one that is kept. */
  forget(key: string, result?: Promise<Value>): void;
  clear(): void;
  size(): number;
}

/** One load for all who ask for a key. A failed load is forgotten, so that the next one tries again. */
export function createKeyedPromiseCache<Value>(
  load: (key: string) => Promise<Value>,
): KeyedPromiseCache<Value> {
  const results = new Map<string, Promise<Value>>();
  const forget = (key: string, result = results.get(key)) => {
    if (results.get(key) === result) results.delete(key);
  };
  return {
    get(key) {
      const known = results.get(key);
      if (known) return known;
      const result = load(key);
      results.set(key, result);
      result.catch(() => forget(key, result));
      return result;
    },
    forget,
    clear: () => results.clear(),
    size: () => results.size,
  };
}
