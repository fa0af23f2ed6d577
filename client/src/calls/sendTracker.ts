/** Lets the end of a call wait for what was said last. */
export interface CallSendTracker {
  /** Call what it gives once the send has settled. */
  track(callId: string, send: Promise<unknown>): () => void;
  /** Runs `close` when all sends of the call that are under way have settled. It never fails. */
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
