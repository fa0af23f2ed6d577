import { abortableDelay, isRetryableError, retryDelayMs } from './retry';

const FIRST_PAUSE_MS = 250;
const LONGEST_PAUSE_MS = 5000;

/**
 * Opens an event stream again whenever it ends or breaks off, until it is over or the server refuses
 * it. `open` settles with the stream's end, and calls `noteEvent` with each event: a stream that works
 * is opened again soon, one that brings nothing after ever longer pauses.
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

/** What the task failed with; nothing when it succeeds. */
export const failureOf = (task: Promise<unknown>): Promise<unknown> =>
  task.then(
    () => undefined,
    (error: unknown) => error ?? new Error('Unknown failure'),
  );
