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
import { whileSessionMayEnd } from './sessionRejection';
import { isSessionOver } from './signInRequests';

/** Hash of a change that the server accepted, but whose new token could not be stored. */
let unstoredChange: string | undefined;

/**
 * Changes the password, which ends all other sessions and replaces the token of this one. If only
 * storing the token failed, calling this again with the same passwords just stores it: the server
 * would no longer accept the old password.
 */
export const changePassword = (currentPassword: string, newPassword: string): Promise<void> =>
  whileSessionMayEnd(async () => {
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
  // The old session is invalid after the change.
  const { email } = await rpc('me', undefined, { requestContext });
  const passwords = { currentPassword, newPassword, revokeOtherSessions: true };
  const { response, body } = await postSignedIn('change-password', passwords, failure, () =>
    isContextCurrent(requestContext),
  ).catch(async (error) => {
    const login = { email, password: newPassword };
    const reply = await signInIfChanged(requestContext, login);
    if (!reply) throw error;
    return reply;
  });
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
 * An error may only mean that the response was lost. React Native may then retry, and the server
 * rejects the retry. If the password was changed, the old session has ended, and this signs in with
 * the new password. Keeps trying until the server responds: signed out, the user would lose all
 * unsent messages. Resolves to null if the old session is still valid.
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
      // The server is unreachable.
    }
    await abortableDelay(RETRY_PAUSE_MS);
  }
  return null;
}

/** Identifies a repeated submission without storing the passwords. */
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
