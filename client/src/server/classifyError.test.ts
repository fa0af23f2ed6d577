import {
  credentialIssue,
  errorEnglish,
  errorTemplate,
  isAbandonedRequest,
  isServerUnreachable,
  isTechnicalErrorMessage,
} from './classifyError';
import {
  authErrorText,
  authResponseErrorText,
  computerBootErrorDetail,
  errorText,
  loadFailureKind,
} from './errorText';

const failure = (message: string, fields: object = {}) => Object.assign(new Error(message), fields);
const nested = (depth: number, innermost: object): Error => {
  let error = failure('wrapped', innermost);
  for (let level = 1; level < depth; level += 1) error = failure('wrapped', { cause: error });
  return error;
};

const OFFLINE = 'Could not reach the server';
const FALLBACK = 'Could not save';

test.each<[unknown, string]>([
  [failure('Group not found', { status: 503 }), OFFLINE],
  [failure('Request timed out', { name: 'TimeoutError' }), OFFLINE],
  [failure(' Network request failed'), OFFLINE],
  [nested(4, { code: 'ECONNRESET' }), OFFLINE],
  [nested(5, { code: 'ECONNRESET' }), 'wrapped'],
  [failure('Group not found', { status: 500 }), 'Group not found'],
  [failure('Stopped by you', { name: 'AbortError' }), 'Stopped by you'],
  [' Group not found ', 'Group not found'],
  [{ message: 'Group not found' }, FALLBACK],
  [{ message: ' This call is no longer ringing. ' }, 'This call is no longer ringing.'],
  [{ code: 'VOICE_KEY_REJECTED' }, 'Your voice provider key was rejected.'],
  [{ code: 'VOICE_OUT_OF_CREDIT' }, 'Your voice provider is out of credit.'],
  [{ code: 'MCP_OAUTH_CLIENT_REQUIRED' }, 'Needs an OAuth client ID'],
  [{ code: 'CONNECTOR_AUTH_UNAVAILABLE' }, 'This app needs its own sign-in setup to connect.'],
  [failure('VALIDATION_ERROR'), FALLBACK],
  [failure('a '.repeat(10_000)), FALLBACK],
  [null, FALLBACK],
])('shows %p as %j', (error, text) => {
  expect(errorText(error, FALLBACK)).toBe(text);
});

test('an aborted request does not mean that the server is unreachable', () => {
  const cancelled = failure('stop', { name: 'AbortError' });
  expect([isAbandonedRequest(cancelled), isServerUnreachable(cancelled)]).toEqual([true, false]);
  expect(isAbandonedRequest({ cause: { name: 'TimeoutError' } })).toBe(true);
});

test.each([
  'Invalid [body.email] value',
  'java.io.IOException thrown',
  'TypeError: x',
  'failed (at main.js:12)',
  'at load (index.bundle:1:200)',
  'Broken in Chat.kt:12',
  ' {"error":1}',
  'rpc threads/get failed (500)',
  'Got status code 404',
  'connect ECONNREFUSED',
  'VALIDATION_ERROR',
  'Response body exceeds 16777216 bytes',
  'undefined is not an object',
  'Input validation failed: name',
  "Call to function 'ExpoClipboard.setStringAsync' has been rejected.\n→ Caused by: Denied",
  "Could not open URL 'tel:1': No Activity found",
])('%j is technical', (message) => {
  expect(isTechnicalErrorMessage(message)).toBe(true);
});

test.each([
  'Group not found',
  'FORBIDDEN',
  'An exception was made for you',
  'Error while saving (try again)',
  'The status is 5',
  'Enter a valid email [optional]',
])('%j is user-facing', (message) => {
  expect(isTechnicalErrorMessage(message)).toBe(false);
});

test.each<[number, object, boolean, string]>([
  [429, {}, false, 'Too many attempts. Try again in a few minutes.'],
  [502, {}, false, OFFLINE],
  [500, { message: 'Group not found' }, false, 'Group not found'],
  [200, {}, true, 'The server had a problem. Try again in a moment.'],
  [400, { code: 'INVALID_OTP' }, false, 'Invalid code'],
  [
    422,
    { code: 'USER_ALREADY_EXISTS', message: 'User already exists.' },
    false,
    'This email already has an account',
  ],
  [400, { message: '  ' }, false, FALLBACK],
  [400, { code: 'PASSWORD_TOO_LONG' }, false, 'Password must be 128 characters or fewer'],
])(
  'shows the error of a sign-in response with status %d and body %j',
  (status, body, invalidJson, text) => {
    expect(authResponseErrorText(status, body, invalidJson, FALLBACK)).toBe(text);
  },
);

test('names the rejected field of a sign-in, email first', () => {
  const refused = (message: string) =>
    authErrorText({ code: 'VALIDATION_ERROR', message }, FALLBACK);
  expect(refused('[body.password] short; [body.email] bad')).toBe('Enter a valid email');
  expect(refused('[body.password] short')).toBe('Enter a password');
  expect(refused('[query.next] bad')).toBe(FALLBACK);
});

test('validates credentials', () => {
  const issue = (email: string, password?: string) => credentialIssue({ email, password });
  expect(issue(' a@b.c ', '')).toBe('password');
  expect([issue('a@b', 'x'), issue('a@.b'), issue('a@b@c.d')]).toEqual(['email', 'email', 'email']);
  expect([issue('a@b.c'), issue('a@b.c', ' ')]).toEqual([null, null]);
});

test('classifies load failures', () => {
  const kinds = [401, 500, 502, 404].map((status) => loadFailureKind(failure('x', { status })));
  expect(kinds).toEqual(['session', 'server', 'offline', 'other']);
});

test.each([
  ['The boot time-out passed', null],
  ['Internal Server Error', null],
  ['HTTP 503 from host', null],
  ['No machine is free', 'No machine is free'],
])('boot error %j has the details %j', (message, detail) => {
  expect(computerBootErrorDetail(failure(message, { status: 409 }))).toBe(detail);
});

test('identifies a localized error by its English template', () => {
  const error = failure('Verbinde {n} Modelle.', {
    data: { template: 'Connect {n}.', params: { n: 2 } },
  });
  expect([errorTemplate(error), errorEnglish(error)]).toEqual(['Connect {n}.', 'Connect 2.']);
  expect(errorTemplate(failure('plain'))).toBe('plain');
});
