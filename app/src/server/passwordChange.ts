import { abortableDelay, isRetryableError } from '@wemblix/client/server';
import { t } from '@wemblix/i18n';

import { currentApiBase } from '../session/serverAddress';
import { resumeLiveNotifications } from '../session/sessionHooks';
import {
  currentSessionGeneration,
  rotateSessionTokenIfCurrent,
  saveRotatedSessionToken,
  tokenFromAuthResponse,
} from '../session/sessionToken';
import { selectedSpaceId } from '../session/spaceSelection';
import { isAccepted, type JsonReply, postPublicly, postSignedIn } from './authRequest';
import { rpc } from './procedureCall';
import {
  type ApiRequestContext,
  captureApiRequestContext,
  isContextCurrent,
} from './requestContext';
import { whilePasswordChanges } from './sessionRejection';
import { isSessionOver } from './signInRequests';

/** A change that the server accepted and whose new token the device did not take, as its hash. */
let unstoredChange: string | undefined;

/**
 * Every other session of the account ends, and this one gets a new token. When only storing that
 * token failed, the same two passwords once more just store it: the old one is no longer valid.
 */
export const changePassword = (currentPassword: string, newPassword: string): Promise<void> =>
  whilePasswordChanges(async () => {
    const submission = submissionHash(currentPassword, newPassword);
    const isStoredNow = await saveRotatedSessionToken();
    const isRetry = isStoredNow && unstoredChange === submission;
    unstoredChange = undefined;
    if (!isRetry) await replaceSessionAfterPasswordChange(currentPassword, newPassword, submission);
  });

async function replaceSessionAfterPasswordChange(
  currentPassword: string,
  newPassword: string,
  submission: string,
) {
  const failure = t('Could not change password');
  const requestContext = await captureApiRequestContext(null);
  const { apiBase, sessionGeneration, headers } = requestContext;
  const oldToken = headers.authorization?.replace('Bearer ', '');
  if (!oldToken) throw new Error(failure);
  // Afterwards the old session could no longer ask.
  const { email } = await rpc('me', undefined, { requestContext });
  const passwords = { currentPassword, newPassword, revokeOtherSessions: true };
  const { response, body } = await postSignedIn('change-password', passwords, failure).catch(
    async (error) => {
      const login = { email, password: newPassword };
      const reply = await signInIfChanged(requestContext, login);
      if (!reply) throw error;
      return reply;
    },
  );
  const token = tokenFromAuthResponse(response, body);
  if (!token || currentApiBase() !== apiBase) return;

  const resume = () => {
    const spaceId = selectedSpaceId();
    if (spaceId && currentSessionGeneration() === sessionGeneration + 1)
      void resumeLiveNotifications(apiBase, token, spaceId);
  };
  try {
    if (await rotateSessionTokenIfCurrent(sessionGeneration, oldToken, token)) resume();
  } catch (error) {
    unstoredChange = submission;
    resume();
    throw error;
  }
}

const RETRY_PAUSE_MS = 2000;

/**
 * A failure may only mean that the answer was lost; phones then send the request again, which is
 * refused. If the password has changed, the old session is over, and the new password opens the next
 * one. Signed out, the person would lose all that waits to be sent: so this goes on until the server
 * can be asked. Null when the old session lasts.
 */
async function signInIfChanged(
  asked: ApiRequestContext,
  login: { email: string; password: string },
): Promise<JsonReply | null> {
  while (isContextCurrent(asked)) {
    try {
      if (!(await isSessionOver()) || !isContextCurrent(asked)) break;
      const reply = await postPublicly('sign-in/email', login);
      if (isAccepted(reply)) return reply;
      if (!isRetryableError(reply.response)) break;
    } catch {
      // The server could not be asked.
    }
    await abortableDelay(RETRY_PAUSE_MS);
  }
  return null;
}

/** Tells a repeated submission from another one without keeping the passwords. */
function submissionHash(currentPassword: string, newPassword: string): string {
  let high = 3735928559;
  let low = 1103547991;
  const text = JSON.stringify([currentPassword, newPassword]);
  for (let index = 0; index < text.length; index++) {
    const unit = text.charCodeAt(index);
    high = Math.imul(high ^ unit, 2654435761);
    low = Math.imul(low ^ unit, 1597334677);
  }
  high = Math.imul(high ^ (high >>> 16), 2246822507) ^ Math.imul(low ^ (low >>> 13), 3266489909);
  low = Math.imul(low ^ (low >>> 16), 2246822507) ^ Math.imul(high ^ (high >>> 13), 3266489909);
  return (4294967296 * (2097151 & low) + (high >>> 0)).toString(36);
}
