export interface RefreshCoalescer {
  /** Requests a refresh. Settles when all pending refreshes have finished. */
  invalidate(): Promise<void>;
  /** Prevents further refreshes. A running one isn't aborted. */
  dispose(): void;
}

/** Combines all refreshes that are requested during a running one into one more refresh. */
export function createRefreshCoalescer(refresh: () => Promise<unknown>): RefreshCoalescer {
  let pending = false;
  let disposed = false;
  let drain: Promise<void> | undefined;

  const runPending = async () => {
    let failure: { error: unknown } | undefined;
    while (pending && !disposed) {
      pending = false;
      try {
        await refresh();
        failure = undefined;
      } catch (error) {
        failure = { error };
      }
    }
    drain = undefined;
    if (failure) throw failure.error;
  };

  return {
    invalidate() {
      if (disposed) return Promise.resolve();
      pending = true;
      drain ??= Promise.resolve().then(runPending);
      return drain;
    },
    dispose() {
      disposed = true;
      pending = false;
    },
  };
}
