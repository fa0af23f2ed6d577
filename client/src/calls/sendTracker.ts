/** Delays the request that ends a call until its last messages are sent. */
export interface CallSendTracker {
  /** Call the returned function once the send has settled. */
  track(callId: string, send: Promise<unknown>): () => void;
  /** Runs `close` once all pending sends of the call have settled. Never rejects. */
  closeAfterSends(callId: string, close: () => Promise<unknown>): Promise<void>;
}

export function createCallSendTracker(): CallSendTracker {
  const pending = new Map<string, Set<Promise<unknown>>>();
  return {
    track(callId, send) {
      const sends = pending.get(callId) ?? new Set();
      pending.set(callId, sends.add(send));
      return () => {
        sends.delete(send);
        if (sends.size === 0 && pending.get(callId) === sends) pending.delete(callId);
      };
    },
    async closeAfterSends(callId, close) {
      const sends = pending.get(callId);
      if (sends) await Promise.allSettled(sends);
      await close().catch(() => {});
    },
  };
}
