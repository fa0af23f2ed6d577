export type ErrorTags = Readonly<Record<string, string>>;
export type ErrorSink = (error: unknown, operation: string, tags?: ErrorTags) => void;

export interface ClientErrorReporter {
  capture: ErrorSink;
  /** Hands on what waits and all that follows; without a sink, drops both. */
  install(sink: ErrorSink | null): void;
  /** Drops what waits, and collects again. */
  reset(): void;
}

const MAX_WAITING = 20;

/** Keeps the first errors until it is known whether somebody takes them. */
export function createClientErrorReporter(): ClientErrorReporter {
  let sink: ErrorSink | null = null;
  let waiting: Parameters<ErrorSink>[] = [];
  let accepting = true;

  const send = (...report: Parameters<ErrorSink>) => {
    try {
      sink?.(...report);
    } catch {
      // A failure to report is not reported.
    }
  };
  return {
    capture(...report) {
      if (sink) send(...report);
      else if (accepting && waiting.length < MAX_WAITING) waiting.push(report);
    },
    install(next) {
      sink = next;
      accepting = next !== null;
      const reports = waiting;
      waiting = [];
      for (const report of reports) send(...report);
    },
    reset() {
      sink = null;
      waiting = [];
      accepting = true;
    },
  };
}
