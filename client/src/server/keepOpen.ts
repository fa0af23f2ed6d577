import { abortableDelay, isRetryableError, retryDelayMs } from './retry';

const FIRST_PAUSE_MS = 250;
const LONGEST_PAUSE_MS = 5000;

/**
 * Reopens an event stream whenever it ends or fails, until `isOver` returns true or the server
 * rejects the request. `open` settles when the stream ends. It calls `noteEvent` for each event,
 * which resets the exponential backoff.
 */
export async function keepOpen(
  open: (noteEvent: () => void) => Promise<unknown>,
  signal: AbortSignal,
  isOver = () => signal.aborted,
): Promise<void> {
  let pause = FIRST_PAUSE_MS;
  const noteEvent = () => {
    pause = FIRST_PAUSE_MS;
  };
  while (!isOver()) {
    const failure = await failureOf(open(noteEvent));
    if (isOver() || !isRetryableError(failure)) return;
    await abortableDelay(retryDelayMs(failure, pause), signal);
    pause = Math.min(2 * pause, LONGEST_PAUSE_MS);
  }
}

/** Resolves to the error of the task, or to undefined if it succeeds. */
export const failureOf = (task: Promise<unknown>): Promise<unknown> =>
  task.then(
    () => undefined,
    (error: unknown) => error ?? new Error('Unknown failure'),
  );
