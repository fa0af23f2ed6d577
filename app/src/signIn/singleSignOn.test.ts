/*
 * Runs single sign-on against a local server, with the system browser and the confirmation dialog
 * mocked. Tokens come from logins on that server and reach the app through the URL that the fake
 * browser returns. The setup signs a user in and queues one reply for the start of a flow.
 * Comparing the stored token before and after shows whether a flow replaced the session.
 */
import { openAuthSessionAsync } from 'expo-web-browser';

import { DEMO_LOGIN, type LocalServer } from '../../../localServer/src';
import { presentAlert } from '../platform/alertDialog';
import { readStoredNow, writeStoredNow } from '../platform/secureStore';
import { signedInServer } from '../server/testing/realServer';
import { resetApiBase } from '../session/changeServer';
import { connectSession } from '../session/sessionHooks';
import { clearSessionToken, loadSessionToken } from '../session/sessionToken';
import { continueWithSso, isSingleSignOnReturn, resumeSso } from './singleSignOn';

// Jest hoists these mocks above the imports, and they also cover the dynamic import in
// openBrowser.
jest.mock('expo-web-browser', () => ({ openAuthSessionAsync: jest.fn() }));
jest.mock('../platform/alertDialog', () => ({ presentAlert: jest.fn() }));
const browser = openAuthSessionAsync as jest.Mock;

const clearUnsentSends = jest.fn();
connectSession({
  stopLiveNotifications: async () => {},
  resumeLiveNotifications: async () => {},
  moveUnsentToDrafts() {},
  clearUnsentSends,
});

let server: LocalServer;
beforeEach(async () => {
  server = await signedInServer();
  clearUnsentSends.mockClear();
  // The URL meets both conditions of startAddress: https and a state parameter. The cookie value
  // is percent-encoded so that the first test can see it decoded, from a%20b to "a b".
  server.failNext('sign-in/social', {
    status: 200,
    body: '{"url":"https://id.example/?state=1"}',
    headers: { 'set-cookie': '__Secure-better-auth.oauth_state=a%20b; Path=/; HttpOnly' },
  });
});
afterEach(() => server.stop());

/** Creates a session on the server, like the browser would. */
async function tokenOf(endpoint: string, login: object): Promise<string> {
  const reply = await fetch(`${server.address}/api/auth/${endpoint}`, {
    method: 'POST',
    body: JSON.stringify(login),
  });
  return (await reply.json()).token;
}
/**
 * Queues a single result. An empty answer leaves a bare "?" at the end, which the address
 * comparison strips.
 */
const returns = (address: string, answer: Record<string, string> = {}) =>
  browser.mockResolvedValueOnce({
    type: 'success',
    url: `${address}?${new URLSearchParams(answer)}`,
  });
/**
 * The return URL carries the server's Set-Cookie text in a parameter named cookie, from which the
 * token is read.
 */
const cookieWith = (token: string) => ({
  cookie: `__Secure-better-auth.session_token=${token}; Path=/`,
});

test('signs in with the session from the browser', async () => {
  // The setup has signed in already; without this, the token could not be shown to come from the
  // browser.
  await clearSessionToken();
  const token = await tokenOf('sign-in/email', DEMO_LOGIN);
  returns('wemblet://sign-in', cookieWith(token));
  expect(await continueWithSso()).toBe(true);
  expect(await loadSessionToken()).toBe(token);

  const [start] = browser.mock.lastCall;
  const { origin, pathname, searchParams } = new URL(start);
  expect(origin + pathname).toBe(`${server.address}/api/auth/expo-authorization-proxy`);
  expect(Object.fromEntries(searchParams)).toEqual({
    authorizationURL: 'https://id.example/?state=1',
    oauthState: 'a b',
  });
});

test('reauthentication renews the session and keeps unsent messages', async () => {
  // A second session of the same user, so the user ids match and the token may be rotated.
  const token = await tokenOf('sign-in/email', DEMO_LOGIN);
  returns('wemblet://account', cookieWith(token));
  expect(await continueWithSso('reauthenticate')).toBe(true);
  expect(await loadSessionToken()).toBe(token);
  expect(clearUnsentSends).not.toHaveBeenCalled();
});

const COULD_NOT = 'Could not continue';

test('reauthentication rejects the session of another user', async () => {
  const own = await loadSessionToken();
  // A new account has another id, so the flow stops after the browser returns and before anything
  // is stored.
  const login = { email: 'eve@else.example', password: 'long enough', name: 'Eve' };
  returns('wemblet://account', cookieWith(await tokenOf('sign-up/email', login)));
  await expect(continueWithSso('reauthenticate')).rejects.toThrow(COULD_NOT);
  expect(await loadSessionToken()).toBe(own);
});

// The last row passes the address check, as a trailing slash is ignored, and fails later for lack
// of a cookie.
test.each([
  ['another screen', 'wemblet://account', {}, COULD_NOT],
  ['another app', 'https://sign-in', {}, COULD_NOT],
  [
    'an unknown identity',
    'wemblet://sign-in',
    { error: 'account_not_linked' },
    'Sign in to your existing account to link SSO',
  ],
  ['no session', 'wemblet://sign-in/', {}, 'Sign-in did not return a session'],
])('does not sign in if the browser returns with %s', async (_, address, answer, text) => {
  const own = await loadSessionToken();
  returns(address, answer);
  await expect(continueWithSso()).rejects.toThrow(text);
  expect(await loadSessionToken()).toBe(own);
});

test('allows one flow at a time, which fails if the server changes', async () => {
  let finish = (_: object) => {};
  // Resolves when the browser is asked to open. Until then finish does nothing, so the test must
  // wait before calling it.
  const opened = new Promise<void>((open) => {
    browser.mockImplementationOnce(() => {
      open();
      return new Promise((resolve) => {
        finish = resolve;
      });
    });
  });
  // Not awaited: the flow claims its slot synchronously, so the second call returns false at once.
  const flow = continueWithSso();
  expect(await continueWithSso()).toBe(false);
  await opened;
  expect(isSingleSignOnReturn('wemblet://sign-in')).toBe(true);
  expect(isSingleSignOnReturn('wemblet://account?focus=sso')).toBe(false);

  // Makes the running flow outdated, so the token that arrives next is refused.
  await resetApiBase();
  finish({ type: 'success', url: 'wemblet://sign-in?cookie=better-auth.session_token%3Dtoken' });
  await expect(flow).rejects.toThrow(COULD_NOT);
  expect(await loadSessionToken()).toBe('');
  expect(isSingleSignOnReturn('wemblet://sign-in')).toBe(false);
  // With no flow active, an error at the sign-in address or a cookie at any address still counts.
  expect(isSingleSignOnReturn('wemblet://sign-in?error=x')).toBe(true);
  expect(isSingleSignOnReturn('wemblet://account?cookie=secret')).toBe(true);
});

test('a link only continues a sign-in that was started here, once and after a confirmation', async () => {
  const RECORD = 'wemblet.return';
  const [CANCEL, SIGN_IN] = [0, 1];
  const alert = jest.mocked(presentAlert);
  const token = await tokenOf('sign-in/email', DEMO_LOGIN);
  const link = `wemblet://sign-in?${new URLSearchParams(cookieWith(token))}`;
  await clearSessionToken();
  expect(await resumeSso(link)).toBe(false);

  expect(alert).not.toHaveBeenCalled();

  // The user opens the app while the browser is open, or Android ends it.
  browser.mockResolvedValueOnce({ type: 'dismiss' });
  // Resolves to false but leaves the record, which is saved before the browser opens.
  await continueWithSso();
  // Each resumeSso forgets the record, so a copy is written back before the later attempts.
  const record = readStoredNow(RECORD) ?? '';
  alert.mockResolvedValueOnce(CANCEL);
  expect(await resumeSso(link)).toBe(false);
  // The declined attempt used up the record, so this one ends without a second question.
  expect(await resumeSso(link)).toBe(false);
  expect(await loadSessionToken()).toBe('');
  expect(alert).toHaveBeenCalledTimes(1);

  writeStoredNow(RECORD, record);
  const refused = resumeSso('wemblet://sign-in?error=account_not_linked');
  await expect(refused).rejects.toThrow('Sign in to your existing account to link SSO');

  writeStoredNow(RECORD, record);
  alert.mockResolvedValueOnce(SIGN_IN);
  // The first call holds the slot, so its twin returns false and one alert is shown.
  expect(await Promise.all([resumeSso(link), resumeSso(link)])).toEqual([true, false]);
  expect(await loadSessionToken()).toBe(token);
  expect(alert.mock.lastCall?.[0].message).toBe(DEMO_LOGIN.email);

  writeStoredNow(RECORD, record);
  // The record is back, but a session exists now, so the link is dropped without asking.
  expect(await resumeSso(link)).toBe(false);
  expect(alert).toHaveBeenCalledTimes(2);
});

test('returns false when the browser is closed', async () => {
  browser.mockResolvedValueOnce({ type: 'cancel' });
  expect(await continueWithSso()).toBe(false);
});
