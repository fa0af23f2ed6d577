export interface KeyedPromiseCache<Value> {
  get(key: string): Promise<Value>;
  has(key: string): boolean;
  /** Removes an entry. With `result`, only if that is the cached promise. */
  forget(key: string, result?: Promise<Value>): void;
  clear(): void;
  size(): number;
}

/** Caches promises by key. A rejected promise is removed, so that the next call loads again. */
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
    has: (key) => results.has(key),
    forget,
    clear: () => results.clear(),
    size: () => results.size,
  };
}
