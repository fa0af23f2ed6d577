export interface RefreshCoalescer {
  /** Asks for a refresh; settles when the runs that this caused have ended. */
  invalidate(): Promise<void>;
  /** No run starts any more; one that is under way ends by itself. */
  dispose(): void;
}

/** However often a refresh is asked for while one runs, exactly one more follows. */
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
