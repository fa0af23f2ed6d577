import { serverNow } from '../state';

// The phone's own abort controller drops reasons; the app mends that before anything else runs.

/** Waits, but no longer than until the signal fires. It never fails. */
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

/** A signal that fires with the first of the given ones, for the same reason. */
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

/** What the promise gives, unless the signal fires first: then its reason is the failure. */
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

export interface RequestDeadline {
  signal: AbortSignal;
  /** Gives the request the whole time once more. */
  renew(): void;
  /** Call it when the request has ended. What is left of a reply that nobody read ends with it. */
  dispose(): void;
}

/** A signal that fires when the time is up, with an error named as a time-out, or with its parent. */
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
    // The phone goes on loading a reply whose body was merely cancelled.
    dispose: () => fire(),
  };
}

/** The HTTP status that an error carries. */
export function errorStatus(error: unknown): number | undefined {
  const status: unknown = Object(error).status;
  return Number.isInteger(status) ? (status as number) : undefined;
}

export const isUnauthorizedError = (error: unknown): boolean => errorStatus(error) === 401;

/** Is another try worth it? Not when the server has understood the request and refused it. */
export function isRetryableError(error: unknown): boolean {
  const status = errorStatus(error);
  if (status === undefined || status < 400 || status >= 500) return true;
  return status === 408 || status === 429;
}

/** Has the server answered that it could not do it now? Only another try tells when it can. */
export const hasServerFailed = (error: unknown): boolean =>
  errorStatus(error) !== undefined && isRetryableError(error);

/** The longest delay that a server can ask for. */
export const MAX_RETRY_AFTER_MS = 300_000;

/** The delay that a "retry-after" header asks for, in seconds or as a date. */
export function parseRetryAfter(
  text: string | null | undefined,
  now = serverNow(),
): number | undefined {
  const value = text?.trim();
  if (!value) return undefined;
  const delay = /^\d+$/.test(value) ? Number(value) * 1000 : Date.parse(value) - now;
  return Number.isFinite(delay) ? Math.min(Math.max(delay, 0), MAX_RETRY_AFTER_MS) : undefined;
}

/** The delay before the next try: the server may make ours longer, never shorter. */
export function retryDelayMs(error: unknown, fallback: number): number {
  const asked: unknown = Object(error).retryAfterMs;
  return typeof asked === 'number' && Number.isFinite(asked) && asked >= 0
    ? Math.min(Math.max(asked, fallback), MAX_RETRY_AFTER_MS)
    : fallback;
}
