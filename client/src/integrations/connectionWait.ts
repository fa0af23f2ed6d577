import type { Connection } from '@wemblix/schema/integrations';
import { abortableDelay } from '../server/retry';

/** The polling interval. */
const WAIT_INTERVAL_MS = 2000;

export type ConnectionWaitResult =
  /** `row` is missing if the app needs no sign-in. */
  | { status: 'connected'; row?: Connection }
  /** The user hasn't signed in before the timeout. */
  | { status: 'pending' }
  /** The wait was cancelled, or the connection was revoked or deleted. */
  | { status: 'aborted' };

export type CompleteConnection = (input: { connectionId: string }) => Promise<Connection>;

/** Registers a callback that ends the current delay. Returns a function that unregisters it. */
export type OnWake = (wake: () => void) => () => void;

export interface ConnectionWaitOptions {
  signal: AbortSignal;
  /** Returns false when the result is no longer needed. */
  isCurrent?: () => boolean;
  attempts: number;
  onWake?: OnWake;
}

/** Polls until the server reports the account as connected. Never rejects. */
export async function waitForConnection(
  connectionId: string,
  complete: CompleteConnection,
  { signal, isCurrent = () => true, attempts, onWake }: ConnectionWaitOptions,
): Promise<ConnectionWaitResult> {
  const isStopped = () => signal.aborted || !isCurrent();
  for (let attempt = 0; attempt < attempts && !isStopped(); attempt += 1) {
    const answer = await complete({ connectionId }).catch(missingConnection);
    if (isStopped() || answer === 'missing' || answer?.status === 'revoked')
      return { status: 'aborted' };
    if (answer?.status === 'connected') return { status: 'connected', row: answer };
    await waitForDelayOrWake(WAIT_INTERVAL_MS, signal, onWake);
  }
  return { status: isStopped() ? 'aborted' : 'pending' };
}

/** Only a deleted connection ends polling: other errors may be temporary. */
const missingConnection = (failure: unknown) =>
  Object(failure).code === 'NOT_FOUND' ? 'missing' : undefined;

async function waitForDelayOrWake(ms: number, signal: AbortSignal, onWake?: OnWake): Promise<void> {
  if (!onWake || signal.aborted) return abortableDelay(ms, signal);
  const woken = new AbortController();
  const wake = () => woken.abort();
  signal.addEventListener('abort', wake);
  const forgetWake = onWake(wake);
  await abortableDelay(ms, woken.signal);
  forgetWake();
  signal.removeEventListener('abort', wake);
}
