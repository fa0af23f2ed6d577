import { abortableDelay, isServerUnreachable } from '../server';

// The sign-in to a provider happens in the browser. The app polls the server until it is complete.

type ModelOAuthStatus =
  { status: 'pending' } | { status: 'ready' } | { status: 'error'; error: string };

interface WaitOptions {
  attempts?: number;
  pollIntervalMs?: number;
  signal?: AbortSignal;
}

const TIMED_OUT = 'Sign-in timed out. Try again.';

function requireRunning(signal?: AbortSignal) {
  if (signal?.aborted) throw signal.reason ?? new Error('OAuth polling cancelled');
}

/** Android can cut off the app while the user is in the browser. */
function ignoreUnreachable(failure: unknown) {
  if (!isServerUnreachable(failure)) throw failure;
}

export async function waitForModelOAuthCompletion(
  poll: () => Promise<ModelOAuthStatus>,
  { attempts = 180, pollIntervalMs = 5000, signal }: WaitOptions = {},
): Promise<{ status: 'ready' }> {
  for (let attempt = 1; attempt <= attempts; attempt += 1) {
    requireRunning(signal);
    const answer = await poll().catch(ignoreUnreachable);
    requireRunning(signal);
    if (answer?.status === 'ready') return answer;
    if (answer?.status === 'error') throw new Error(answer.error);
    if (attempt < attempts) await abortableDelay(pollIntervalMs, signal);
  }
  throw new Error(TIMED_OUT);
}

/** Contains the running attempt, if there is one. */
export interface ModelOAuthAttempt {
  current: AbortController | null;
}

/** Clears an attempt that has ended, unless a newer one has replaced it. */
export function finishModelOAuthAttempt(
  holder: ModelOAuthAttempt,
  attempt: AbortController,
  onEnd: () => void,
): void {
  if (holder.current !== attempt) return;
  holder.current = null;
  onEnd();
}

export function cancelModelOAuthAttempt(holder: ModelOAuthAttempt, onEnd: () => void): void {
  const attempt = holder.current;
  attempt?.abort();
  // An abort listener may have started a new attempt.
  if (holder.current !== attempt) return;
  holder.current = null;
  onEnd();
}
