import { type MessageKey, t } from '@wemblix/i18n';
import {
  CONNECTOR_AUTH_UNAVAILABLE,
  MCP_OAUTH_CLIENT_REQUIRED,
} from '@wemblix/schema/integrations';
import { isVoiceAccountErrorCode } from '@wemblix/schema/voice';
import {
  authErrorMessage,
  type CredentialIssue,
  isServerUnreachable,
  isUnreachableStatus,
  userErrorMessage,
} from './classifyError';
import {
  CALL_NOT_RINGING_ERROR,
  MAX_PASSWORD_LENGTH,
  MODEL_IMAGE_INPUT_ERROR,
  MODEL_IMAGE_INPUT_UNKNOWN,
} from './knownErrors';
import { errorStatus } from './retry';

// Localized texts for errors.

/** English server messages that are translated here. */
const TRANSLATED_HERE: readonly MessageKey[] = [
  MODEL_IMAGE_INPUT_ERROR,
  MODEL_IMAGE_INPUT_UNKNOWN,
  CALL_NOT_RINGING_ERROR,
];

/** Returns the localized text of any error; `fallback` names the action that failed. */
export function errorText(
  error: unknown,
  fallback = t('Something went wrong. Try again.'),
): string {
  const { message, code } = Object(error);
  const candidate = typeof error === 'string' ? error : message;
  const text = typeof candidate === 'string' ? candidate.trim() : '';
  const known = TRANSLATED_HERE.find((key) => key === text);
  if (known) return t(known);
  if (code === CONNECTOR_AUTH_UNAVAILABLE)
    return t('This app needs its own sign-in setup to connect.');
  if (code === MCP_OAUTH_CLIENT_REQUIRED) return t('Needs an OAuth client ID');
  return (
    voiceAccountErrorText(error) ??
    userErrorMessage(error, { fallback, offline: t('Could not reach the server') })
  );
}

/** Whether the text only reports an unreachable server: the next response makes it obsolete. */
export const isOfflineText = (text: string | undefined): boolean =>
  text === t('Could not reach the server');

/** Returns the text of an account error of the voice provider; undefined for other errors. */
export function voiceAccountErrorText(error: unknown): string | undefined {
  const { code } = Object(error);
  if (!isVoiceAccountErrorCode(code)) return undefined;
  return code === 'VOICE_OUT_OF_CREDIT'
    ? t('Your voice provider is out of credit.')
    : t('Your voice provider key was rejected.');
}

const AUTH_ERRORS: Readonly<Record<string, MessageKey>> = {
  SSO_UNAVAILABLE: 'SSO is temporarily unavailable. Try again.',
  account_not_linked: 'Sign in to your existing account to link SSO',
  REGISTRATION_CLOSED: 'Registration is closed',
  EMAIL_NOT_ALLOWED: 'Email is not allowed to register',
  EMAIL_VERIFICATION_REQUIRED: 'Email verification required',
  unable_to_link_account: 'Email verification required',
  REAUTHENTICATION_REQUIRED: 'Sign in again',
  PASSWORD_AUTH_DISABLED: 'Password sign-in is turned off on this server',
  PASSWORD_TOO_LONG: 'Password must be {max} characters or fewer',
  EMAIL_DELETION_UNAVAILABLE: 'Could not continue',
  INVALID_EMAIL: 'Enter a valid email',
  INVALID_EMAIL_OR_PASSWORD: 'Invalid email or password',
  INVALID_PASSWORD: 'Invalid password',
  PASSWORD_TOO_SHORT: 'Password too short',
  USER_ALREADY_EXISTS: 'This email already has an account',
  USER_ALREADY_EXISTS_USE_ANOTHER_EMAIL: 'This email already has an account',
  EMAIL_NOT_VERIFIED: 'Email verification required',
  INVALID_OTP: 'Invalid code',
  OTP_EXPIRED: 'Request a new code',
  TOO_MANY_ATTEMPTS: 'Request a new code',
};

/** Returns the text of a failed sign-in, or the fallback. */
export function authErrorText<Fallback extends string | undefined = undefined>(
  error: unknown,
  fallback?: Fallback,
): string | Fallback {
  const { code } = Object(error);
  if (typeof code === 'string' && Object.hasOwn(AUTH_ERRORS, code))
    return t(AUTH_ERRORS[code]!, { max: MAX_PASSWORD_LENGTH });
  return authErrorMessage(error, {
    fallback: fallback as Fallback,
    email: credentialIssueText('email'),
    password: credentialIssueText('password'),
  });
}

/** Returns the text of a rejected sign-in request from its status and parsed body. */
export function authResponseErrorText(
  status: number,
  body: unknown,
  invalidJson = false,
  fallback = t('Could not continue'),
): string {
  const text = authErrorText(body)?.trim();
  if (text) return text;
  if (status === 429) return t('Too many attempts. Try again in a few minutes.');
  if (isUnreachableStatus(status)) return t('Could not reach the server');
  if (status >= 500 || invalidJson) return t('The server had a problem. Try again in a moment.');
  return fallback;
}

export const credentialIssueText = (issue: CredentialIssue): string =>
  issue === 'email' ? t('Enter a valid email') : t('Enter a password');

export const sessionSaveErrorText = (error: unknown): string =>
  errorText(error, t('Could not save your sign-in on this device. Try again.'));

export type LoadFailureKind = 'offline' | 'session' | 'server' | 'other';

const statusOf = (error: unknown): number => (error instanceof Error && errorStatus(error)) || 0;

/** For screens that render each kind of error differently. */
export function loadFailureKind(error: unknown): LoadFailureKind {
  if (isServerUnreachable(error)) return 'offline';
  const status = statusOf(error);
  if (status === 401) return 'session';
  return status >= 500 ? 'server' : 'other';
}

const SAYS_NO_MORE =
  /^(?:internal server error|server error|(?:http\s+)?5\d\d\b)|time[ -]?out|timed out/i;

/** Returns details of why a computer did not start, or null if the error has none. */
export function computerBootErrorDetail(error: unknown): string | null {
  if (isServerUnreachable(error) || statusOf(error) >= 500) return null;
  const text = errorText(error, '');
  return text && !SAYS_NO_MORE.test(text) ? text : null;
}
