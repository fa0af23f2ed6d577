// Side-effect module: patches `AbortController` on import.

/**
 * React Native's `AbortController` ignores the reason passed to `abort()`, so a timeout would be
 * indistinguishable from a cancellation. Where that is the case, sets the reason on the signal
 * before it fires.
 */
export function keepAbortReasons(Controller: typeof AbortController): void {
  const probe = new Controller();
  probe.abort(keepAbortReasons);
  if (probe.signal.reason === keepAbortReasons) return;

  const { abort } = Controller.prototype;
  Controller.prototype.abort = function abortWithReason(reason?: unknown) {
    if (!this.signal.aborted) {
      const value = reason ?? new DOMException('The operation was aborted.', 'AbortError');
      Object.defineProperty(this.signal, 'reason', { value, configurable: true });
    }
    abort.call(this);
  };
}

keepAbortReasons(AbortController);
