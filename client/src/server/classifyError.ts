import { fillMessage } from '@wemblix/schema/shared';
import { type Fields, fieldsOf, isRecord } from '../state/fields';

// Classifies errors. Localized texts are passed in by the caller.

const isError = (value: unknown): value is Error => value instanceof Error;
const textOf = (value: unknown): string => (typeof value === 'string' ? value : '');

/** Tests the error and up to three nested causes. */
function someCause(
  error: unknown,
  follows: (value: unknown) => boolean,
  test: (error: Fields) => boolean,
): boolean {
  let current = error;
  for (let depth = 0; depth < 4 && follows(current); depth += 1) {
    const fields = fieldsOf(current);
    if (test(fields)) return true;
    current = fields.cause;
  }
  return false;
}

const UNREACHABLE_STATUSES = [502, 503, 504, 520, 521, 522, 523, 524, 525, 526, 530];
const NETWORK_CODES =
  /^(?:ECONNREFUSED|ECONNRESET|ENOTFOUND|EAI_AGAIN|EHOSTUNREACH|ENETUNREACH|ETIMEDOUT)$/;
const NETWORK_MESSAGE =
  /^(?:failed to fetch|load failed|fetch failed|network request failed|network ?error)|networkerror when attempting|could not connect to the server|internet connection appears to be offline|network connection was lost|err_(?:internet_disconnected|network_changed|name_not_resolved|connection_timed_out|connection_reset|connection_refused|connection_closed|address_unreachable)/i;

/** Whether a gateway responded because it could not reach the server. */
export const isUnreachableStatus = (status: unknown): boolean =>
  UNREACHABLE_STATUSES.includes(status as number);

export const isNetworkFailure = (error: unknown): boolean =>
  someCause(
    error,
    isError,
    ({ message, code }) =>
      NETWORK_MESSAGE.test(textOf(message).trim()) || NETWORK_CODES.test(textOf(code)),
  );

/** Whether the request timed out or was aborted. */
export const isAbandonedRequest = (error: unknown): boolean =>
  someCause(error, isRecord, ({ name }) => name === 'TimeoutError' || name === 'AbortError');

export const isConnectionFailure = (error: unknown): boolean =>
  isNetworkFailure(error) || isAbandonedRequest(error);

/** True after a timeout, but not after an abort. */
export const isServerUnreachable = (error: unknown): boolean =>
  isNetworkFailure(error) ||
  someCause(
    error,
    isError,
    ({ name, status }) => name === 'TimeoutError' || isUnreachableStatus(status),
  );

const TECHNICAL_MESSAGES = [
  /\[(?:body|query|params|headers)(?:\.[^\]]*)?\]/,
  /\wException\b/,
  /^\w*Error:/,
  /\(at \S+:\d|\bat \S+ \(\S+:\d+\)|\.(?:swift|kt|java|mm?|[cm]?[jt]sx?):\d/,
  /^\s*[[{]/,
  /^rpc \S+ failed|\(\d{3}\)|\bstatus(?: code)? \d{3}\b/i,
  /\bE(?:CONN[A-Z]+|TIMEDOUT|NOTFOUND|AI_AGAIN|PIPE|HOSTUNREACH|NETUNREACH)\b/,
  /^[A-Z][A-Z\d]*(?:_[A-Z\d]+)+$/,
  /\d bytes\b/,
  /unexpected token|is not a function|cannot read propert|undefined is not|null is not an object|json parse error/i,
  /^input validation failed\b/i,
  /^Call to function '.*' has been rejected|→ Caused by: /,
  /^Could not open URL '/,
];

/** Longer messages are never meant for users, would slow down the patterns and don't fit an alert. */
const LONGEST_MESSAGE = 10_000;

/** Whether the message is meant for developers. */
export const isTechnicalErrorMessage = (text: string): boolean =>
  text.length > LONGEST_MESSAGE || TECHNICAL_MESSAGES.some((pattern) => pattern.test(text));

/** Returns the error's own message, unless it is technical. */
export function userErrorMessage(
  error: unknown,
  texts: { offline: string; fallback: string },
): string {
  if (isServerUnreachable(error)) return texts.offline;
  const message = textOf(isError(error) ? error.message : error).trim();
  return message && !isTechnicalErrorMessage(message) ? message : texts.fallback;
}

/** Like `userErrorMessage`, for a sign-in: a validation error is replaced by the text of its field. */
export function authErrorMessage<Fallback extends string | undefined>(
  error: unknown,
  texts: { fallback: Fallback; email: string; password: string },
): string | Fallback {
  const { code, message } = fieldsOf(error);
  const text = textOf(message);
  if (code !== 'VALIDATION_ERROR')
    return text && !isTechnicalErrorMessage(text) ? text : texts.fallback;
  const fields = Array.from(text.matchAll(/\[body\.(\w+)/g), ([, field]) => field);
  if (fields.includes('email')) return texts.email;
  return fields.includes('password') ? texts.password : texts.fallback;
}

export type CredentialIssue = 'email' | 'password';

/** Validates credentials as far as possible without the server. */
export function credentialIssue(input: {
  email: string;
  password?: string;
}): CredentialIssue | null {
  if (!/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(input.email.trim())) return 'email';
  return input.password === '' ? 'password' : null;
}

/** Returns the English template of a localized error, which identifies it in every language. */
export function errorTemplate(error: unknown): string {
  const { data, message } = fieldsOf(error);
  const { template } = fieldsOf(data);
  return typeof template === 'string' ? template : textOf(error) || textOf(message);
}

export function errorEnglish(error: unknown): string {
  const { params } = fieldsOf(fieldsOf(error).data);
  return fillMessage(errorTemplate(error), isRecord(params) ? params : {});
}
