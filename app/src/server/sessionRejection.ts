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

let passwordChanges = 0;

/** During a password change, the server may reject the old token before the new one arrives. */
export const passwordChangeInFlight = (): boolean => passwordChanges > 0;

export async function whilePasswordChanges<Result>(task: () => Promise<Result>): Promise<Result> {
  passwordChanges += 1;
  try {
    return await task();
  } finally {
    passwordChanges -= 1;
  }
}
