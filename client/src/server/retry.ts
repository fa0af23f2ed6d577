import { serverNow } from '../state';

// React Native's AbortController drops abort reasons; the app patches it at startup.

/** Resolves after the delay, or when the signal aborts. Never rejects. */
export const abortableDelay = (ms: number, signal?: AbortSignal): Promise<void> =>
  new Promise((resolve) => {
    if (signal?.aborted) return resolve();
    const end = () => {
      clearTimeout(timer);
      signal?.removeEventListener('abort', end);
      resolve();
    };
    const timer = setTimeout(end, ms);
    signal?.addEventListener('abort', end);
  });

/** Returns a signal that aborts with the first of the given ones, and with its reason. */
export function anySignal(signals: readonly AbortSignal[]): AbortSignal {
  const controller = new AbortController();
  const fire = () => {
    for (const signal of signals) signal.removeEventListener('abort', fire);
    controller.abort(signals.find((signal) => signal.aborted)?.reason);
  };
  for (const signal of signals) signal.addEventListener('abort', fire);
  if (signals.some((signal) => signal.aborted)) fire();
  return controller.signal;
}

/** Settles like the promise, but rejects with the signal's reason if that aborts first. */
export function withAbort<Result>(
  promise: Promise<Result>,
  signal: AbortSignal,
  text = 'Request aborted.',
): Promise<Result> {
  return new Promise((resolve, reject) => {
    const abort = () => {
      signal.removeEventListener('abort', abort);
      reject(signal.reason ?? new Error(text));
    };
    const settled = () => signal.removeEventListener('abort', abort);
    signal.addEventListener('abort', abort);
    if (signal.aborted) abort();
    promise.then(resolve, reject).then(settled);
  });
}

/** 40 kbit/s. The time limit of a large request must let it arrive over a connection of this speed. */
export const SLOWEST_BYTES_PER_MS = 5;

export interface RequestDeadline {
  signal: AbortSignal;
  /** Restarts the timeout. */
  renew(): void;
  /** Call this when the request has ended. Also cancels an unread response body. */
  dispose(): void;
}

/**
 * Returns a signal that aborts with a `TimeoutError` after the given time, or together with `parent`.
 */
export function requestDeadline(
  ms: number,
  message: string,
  parent?: AbortSignal,
): RequestDeadline {
  const controller = new AbortController();
  const fire = (reason?: unknown) => {
    clearTimeout(timer);
    parent?.removeEventListener('abort', follow);
    controller.abort(reason);
  };
  const follow = () => fire(parent?.reason);
  const start = () =>
    setTimeout(() => fire(Object.assign(new Error(message), { name: 'TimeoutError' })), ms);
  let timer = start();
  parent?.addEventListener('abort', follow);
  if (parent?.aborted) follow();
  return {
    signal: controller.signal,
    renew() {
      clearTimeout(timer);
      if (!controller.signal.aborted) timer = start();
    },
    // React Native keeps loading a response if only its body is canceled.
    dispose: () => fire(),
  };
}

export function errorStatus(error: unknown): number | undefined {
  const status: unknown = Object(error).status;
  return Number.isInteger(status) ? (status as number) : undefined;
}

export const isUnauthorizedError = (error: unknown): boolean => errorStatus(error) === 401;

/** False if the server rejected the request, except for a timeout or a rate limit. */
export function isRetryableError(error: unknown): boolean {
  const status = errorStatus(error);
  if (status === undefined || status < 400 || status >= 500) return true;
  return status === 408 || status === 429;
}

/** Whether the server responded with a temporary error. */
export const hasServerFailed = (error: unknown): boolean =>
  errorStatus(error) !== undefined && isRetryableError(error);

export const MAX_RETRY_AFTER_MS = 300_000;

/** Parses a "retry-after" header, which contains seconds or a date. Returns milliseconds. */
export function parseRetryAfter(
  text: string | null | undefined,
  now = serverNow(),
): number | undefined {
  const value = text?.trim();
  if (!value) return undefined;
  const delay = /^\d+$/.test(value) ? Number(value) * 1000 : Date.parse(value) - now;
  return Number.isFinite(delay) ? Math.min(Math.max(delay, 0), MAX_RETRY_AFTER_MS) : undefined;
}

/** Returns the delay before the next attempt. The server can extend the fallback, but not shorten it. */
export function retryDelayMs(error: unknown, fallback: number): number {
  const asked: unknown = Object(error).retryAfterMs;
  return typeof asked === 'number' && Number.isFinite(asked) && asked >= 0
    ? Math.min(Math.max(asked, fallback), MAX_RETRY_AFTER_MS)
    : fallback;
}
