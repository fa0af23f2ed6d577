import type { Connection } from '@wemblix/schema/integrations';
import { abortableDelay } from '../server/retry';

/** Between two questions to the server whether the user has signed in. */
const WAIT_INTERVAL_MS = 2000;

export type ConnectionWaitResult =
  /** Without a row where the app needs no sign-in. */
  | { status: 'connected'; row?: Connection }
  /** Nothing was heard in time. */
  | { status: 'pending' }
  /** Stopped, revoked, or the connection is gone. */
  | { status: 'aborted' };

export type CompleteConnection = (input: { connectionId: string }) => Promise<Connection>;

/** Registers what ends a wait early, and returns what takes it back. */
export type OnWake = (wake: () => void) => () => void;

export interface ConnectionWaitOptions {
  signal: AbortSignal;
  /** False once the caller has moved on. */
  isCurrent?: () => boolean;
  attempts: number;
  onWake?: OnWake;
}

/** Asks until the server reports the account as connected. It never fails. */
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

/** Only a connection that is gone ends the wait: the next question may reach the server again. */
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
