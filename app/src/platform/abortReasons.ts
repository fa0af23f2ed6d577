// Acts when it is loaded: import it bare.

/**
 * React Native's abort controller drops the reason that it is given, and a time-out could no longer
 * be told from a cancel. Where that is so, the reason is put on the signal before it fires.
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
