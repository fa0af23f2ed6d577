export type ErrorTags = Readonly<Record<string, string>>;
export type ErrorSink = (error: unknown, operation: string, tags?: ErrorTags) => void;

export interface ClientErrorReporter {
  capture: ErrorSink;
  /** Sends the queued and all later reports to the sink; null discards them. */
  install(sink: ErrorSink | null): void;
  /** Discards the queue and starts to queue again. */
  reset(): void;
}

const MAX_QUEUED = 20;

/** Queues the first errors until a sink is installed. */
export function createClientErrorReporter(): ClientErrorReporter {
  let sink: ErrorSink | null = null;
  let queued: Parameters<ErrorSink>[] = [];
  let accepting = true;

  const send = (...report: Parameters<ErrorSink>) => {
    try {
      sink?.(...report);
    } catch {
      // A failing sink must not cause further errors.
    }
  };
  return {
    capture(...report) {
      if (sink) send(...report);
      else if (accepting && queued.length < MAX_QUEUED) queued.push(report);
    },
    install(next) {
      sink = next;
      accepting = next !== null;
      const reports = queued;
      queued = [];
      for (const report of reports) send(...report);
    },
    reset() {
      sink = null;
      queued = [];
      accepting = true;
    },
  };
}
