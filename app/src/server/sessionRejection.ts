import { createListeners } from '@wemblix/client/state';

import { moveUnsentToDrafts } from '../session/sessionHooks';
import { clearSessionToken } from '../session/sessionToken';

const rejections = createListeners();

/** Calls the listener after the server refused the session and the app let go of it. */
export const subscribeSessionRejected = rejections.subscribe;

export async function dropRejectedSession(): Promise<void> {
  // Nobody was asked whether to give up what still waits to be sent.
  moveUnsentToDrafts();
  await clearSessionToken();
  rejections.tell();
}

let passwordChanges = 0;

/** The server may refuse the old token before the new one has arrived. */
export const passwordChangeInFlight = (): boolean => passwordChanges > 0;

export async function whilePasswordChanges<Result>(task: () => Promise<Result>): Promise<Result> {
  passwordChanges += 1;
  try {
    return await task();
  } finally {
    passwordChanges -= 1;
  }
}
