/** Sends `value` with `run`, or leaves it to a call that is already running for this key. */
export type LatestQueue<Value> = (
  key: string,
  value: Value,
  run: (value: Value) => Promise<unknown>,
  done: () => void,
) => Promise<void>;

/**
 * Limits requests to one at a time for each key. Afterwards, only the latest value is sent, if it
 * differs. An error rejects the running call, and discards later values.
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
