/** Sends `value` with `run`, or leaves it to the pass that already runs for this key. */
export type LatestQueue<Value> = (
  key: string,
  value: Value,
  run: (value: Value) => Promise<unknown>,
  done: () => void,
) => Promise<void>;

/**
 * Sends values by key: one call at a time, and after it only the latest value that differs. A
 * failure ends the pass and drops what was asked for meanwhile.
 */
export function createLatestQueue<Value>(): LatestQueue<Value> {
  const wanted = new Map<string, Value>();
  return async (key, value, run, done) => {
    const running = wanted.has(key);
    wanted.set(key, value);
    if (running) return;
    try {
      let sent: Value;
      do {
        sent = wanted.get(key) as Value;
        await run(sent);
      } while (wanted.get(key) !== sent);
    } finally {
      wanted.delete(key);
      done();
    }
  };
}
