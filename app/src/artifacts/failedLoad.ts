/*
 * Turns a load error into a text to show, with a retry delay only if hasServerFailed accepts the
 * error; otherwise the delay is undefined.
 */
import { errorText, hasServerFailed, retryDelayMs } from '@wemblix/client/server';

import type { Retriable } from '../server/serverReturn';

const RETRY_MS = 10_000;

/** Why something could not be loaded. */
export interface FailedLoad extends Retriable {
  failure: string;
}

export const failedLoad = (error: unknown, fallback: string): FailedLoad => ({
  failure: errorText(error, fallback),
  retryMs: hasServerFailed(error) ? retryDelayMs(error, RETRY_MS) : undefined,
});
