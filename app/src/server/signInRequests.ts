import {
  displayName,
  mayHaveArrived,
  sessionSaveErrorText,
  settleChange,
} from '@wemblix/client/server';
import { signupRequiresEmailVerification, withLatinDigits } from '@wemblix/client/signIn';
import { t } from '@wemblix/i18n';
import {
  type AccountSecurity,
  type AuthCapabilities,
  accountSecuritySchema,
  authCapabilitiesSchema,
  legacyAccountSecurity,
  legacyAuthCapabilitiesSchema,
} from '@wemblix/schema/account';
import * as v from 'valibot';

import { captureRequestScope, captureUser } from '../session/requestScope';
import { currentApiBase } from '../session/serverAddress';
import {
  clearSessionToken,
  saveSessionToken,
  tokenFromAuthResponse,
} from '../session/sessionToken';
import { clearSpace } from '../session/spaceSelection';
import {
  accepted,
  authUrl,
  fetchMobileJson,
  postPublicly,
  postSignedIn,
  refusalText,
} from './authRequest';
import { rpc } from './procedureCall';
import { authHeaders, isContextCurrent } from './requestContext';
import { whileSessionMayEnd } from './sessionRejection';

// All errors in this file have user-facing messages.

const ACCOUNT_NAME_MAX_LENGTH = 80;

interface SignInResult {
  /** The account was created, but its email address has to be confirmed before signing in. */
  verificationRequired: boolean;
}

export const signIn = (email: string, password: string): Promise<SignInResult> =>
  authenticate('sign-in/email', { email, password });

export async function signUp(email: string, password: string, name: string): Promise<SignInResult> {
  const asked = captureRequestScope();
  try {
    return await authenticate('sign-up/email', { email, password, name });
  } catch (error) {
    if (!isContextCurrent(asked)) throw error;
    // The account may exist if only the response was lost.
    return signIn(email, password).catch(() => {
      throw error;
    });
  }
}

/** A code that may have been used by a sign-in whose response was lost. */
let spentCode: string | undefined;

/** `name` is for a new account. */
export async function signInWithCode(email: string, otp: string, name?: string): Promise<void> {
  const code = [currentApiBase(), email, otp].join(' ');
  try {
    await authenticate('sign-in/email-otp', { email, otp, name });
  } catch (error) {
    if (mayHaveArrived(error)) spentCode = code;
    else if (spentCode === code && Object(error).code === 'INVALID_OTP')
      throw new Error(t('Request a new code'));
    throw error;
  }
}

async function authenticate(endpoint: string, credentials: object): Promise<SignInResult> {
  const asked = captureRequestScope();
  const reply = await postPublicly(endpoint, credentials);
  if (!reply.response.ok || reply.invalidJson) {
    const { status } = reply.response;
    // With a status of its own, `errorText` would replace a message of the server.
    const refusal = new Error(refusalText(reply), { cause: { status } });
    throw Object.assign(refusal, { code: Object(reply.body).code });
  }

  const isSignUp = endpoint === 'sign-up/email';
  if (isSignUp && signupRequiresEmailVerification(reply.body))
    return { verificationRequired: true };
  const token = tokenFromAuthResponse(reply.response, reply.body);
  if (!token) {
    throw new Error(
      isSignUp ? t('Sign-up did not return a session') : t('Sign-in did not return a session'),
    );
  }
  // Store the token only for the server that issued it, and never replace a newer session.
  const requireSameSession = () => {
    if (!isContextCurrent(asked)) throw new Error(t('Could not continue'));
  };
  requireSameSession();
  try {
    if (!(await clearSpace()))
      throw new Error(t('Could not save your sign-in on this device. Try again.'));
    requireSameSession();
    await saveSessionToken(token);
  } catch (error) {
    throw new Error(sessionSaveErrorText(error), { cause: error });
  }
  return { verificationRequired: false };
}

export async function sendSignInCode(email: string): Promise<void> {
  accepted(await postPublicly('email-otp/send-verification-otp', { email, type: 'sign-in' }));
}

/** Returns the sign-in methods of the server. */
export async function passwordResetCapabilities(): Promise<AuthCapabilities> {
  const { response, body } = await fetchMobileJson(authUrl('capabilities'), {
    headers: { origin: 'wemblet://' },
  });
  if (!response.ok) throw new Error(t('Could not load sign-in options'));
  const current = v.safeParse(authCapabilitiesSchema, body);
  return current.success ? current.output : v.parse(legacyAuthCapabilitiesSchema, body);
}

/** `redirectTo` is the server's page for setting the new password. */
export async function requestPasswordReset(email: string, redirectTo: string): Promise<void> {
  const reply = await postPublicly('request-password-reset', { email, redirectTo });
  accepted(reply, t('Could not send reset email'));
}

export async function updateAccountName(text: string): Promise<void> {
  const name = text.trim();
  const failure = t('Could not update name');
  if (name.length > ACCOUNT_NAME_MAX_LENGTH || !displayName(name, '')) throw new Error(failure);
  await settleChange(
    postSignedIn('update-user', { name }, failure),
    async () => (await rpc('me')).name === name,
  );
}

/**
 * Signs out on this device even if the request fails. Resolves to false if something else has ended the
 * session meanwhile. Rejects only if the local session can't be cleared.
 */
export async function signOut(): Promise<boolean> {
  // On a slow server, somebody may have signed in meanwhile.
  const isSameUser = captureUser();
  await unregisterPush();
  if (isSameUser()) await postSignedIn('sign-out', {}).catch(() => {});
  if (!isSameUser()) return false;
  const isSignedOut = await clearSessionToken();
  const hasNoSpace = await clearSpace();
  if (!isSignedOut || !hasNoSpace) throw new Error(t('Could not clear the local session'));
  return true;
}

/** Confirmed by the password or by a code sent by email. */
export async function deleteAccount(password?: string, code?: string): Promise<void> {
  const isSameUser = captureUser();
  const failure = t('Could not delete account');
  let wasAlive = await unregisterPush();
  await whileSessionMayEnd(async () => {
    try {
      wasAlive ||= !(await isSessionOver());
      if (!wasAlive) throw new Error(failure);
      const proof = { password, token: code && withLatinDigits(code) };
      await postSignedIn('delete-user', proof, failure, isSameUser);
    } catch (error) {
      // If the session was alive before, it has ended with the account: only the response was lost.
      if (wasAlive && (await isSessionOver().catch(() => false))) return;
      // The account still exists and needs its push notifications.
      registerPushAgain();
      throw error;
    }
  });
  if (!isSameUser()) return;
  await clearSessionToken();
  await clearSpace();
}

/**
 * Whether the server has ended the session: the request succeeded, and only its response was lost.
 * Rejects if that can't be determined.
 */
export async function isSessionOver(): Promise<boolean> {
  const headers = await authHeaders();
  // The token was removed before, so that there is nothing to check.
  if (!headers.authorization) return false;
  const request = { headers: { origin: 'wemblet://', ...headers } };
  const reply = await fetchMobileJson(authUrl('get-session'), request);
  return reply.response.status === 401 || accepted(reply).body === null;
}

let registerPushAgain = () => {};

/** Passes in the function that renews the push registration. It must not throw, and isn't awaited. */
export function connectPushRegistration(register: () => void): void {
  registerPushAgain = register;
}

/** Resolves to false if the request failed. */
const unregisterPush = (): Promise<boolean> =>
  rpc('notifications/unregisterPush').then(
    () => true,
    () => false,
  );

export async function fetchAccountSecurity(): Promise<AccountSecurity> {
  const headers = { origin: 'wemblet://', ...(await authHeaders()) };
  const { response, body } = await fetchMobileJson(authUrl('account-security'), { headers }, {});
  if (response.status === 404) return legacyAccountSecurity;
  const security = v.safeParse(accountSecuritySchema, body);
  if (!response.ok || !security.success) throw new Error(t('Could not load sign-in options'));
  return security.output;
}

export async function requestAccountDeletionCode(): Promise<void> {
  await postSignedIn('request-account-deletion', {});
}

export async function requestIdentityCode(): Promise<void> {
  await postSignedIn('request-identity-code', {});
}

export async function confirmIdentity(
  proof: { password: string } | { code: string },
): Promise<void> {
  const sent = 'code' in proof ? { code: withLatinDigits(proof.code) } : proof;
  await postSignedIn('confirm-identity', sent);
}
