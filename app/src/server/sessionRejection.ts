import { createListeners } from '@wemblix/client/state';

import { moveUnsentToDrafts } from '../session/sessionHooks';
import { clearSessionToken } from '../session/sessionToken';

const rejections = createListeners();

/** Calls the listener after the server has rejected the session and the app has removed it. */
export const subscribeSessionRejected = rejections.subscribe;

export async function dropRejectedSession(): Promise<void> {
  // Unsent messages must not get lost: the user had no chance to decide about them.
  moveUnsentToDrafts();
  await clearSessionToken();
  rejections.notify();
}

let sessionEnds = 0;

/**
 * During a password change, the server may reject the old token before the new one arrives. Also true
 * while the account is being deleted.
 */
export const passwordChangeInFlight = (): boolean => sessionEnds > 0;

/** Runs a task that handles the end of the session itself: other requests don't sign the user out. */
export async function whileSessionMayEnd<Result>(task: () => Promise<Result>): Promise<Result> {
  sessionEnds += 1;
  try {
    return await task();
  } finally {
    sessionEnds -= 1;
  }
}
