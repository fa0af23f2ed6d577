/** @jest-environment node */
import { errorText } from '@wemblix/client/server';

import { DEMO_LOGIN, type LocalServer, startLocalServer } from '../../../localServer/src';
import { saveApiBase } from '../session/changeServer';
import { artifactCacheSession } from '../session/fileNamespace';
import { currentSessionGeneration, loadSessionToken } from '../session/sessionToken';
import { selectedSpaceId, selectSpace } from '../session/spaceSelection';
import { changePassword } from './passwordChange';
import { rpc } from './procedureCall';
import {
  connectPushRegistration,
  deleteAccount,
  fetchAccountSecurity,
  passwordResetCapabilities,
  requestPasswordReset,
  sendSignInCode,
  signIn,
  signInWithCode,
  signOut,
  signUp,
  updateAccountName,
} from './signInRequests';
import { signedInServer } from './testing/realServer';

/**
 * The same mock that the app writes its records through, so a test can delay or fail a write.
 */
const device: Record<'setItemAsync', jest.Mock> = jest.requireMock('expo-secure-store');
const registerPush = jest.fn();
connectPushRegistration(registerPush);

let server: LocalServer;
beforeEach(async () => {
  // Clears the recorded calls, since the mock is connected once for all tests and they count
  // registrations.
  registerPush.mockClear();
  server = await signedInServer();
});
afterEach(() => server.stop());
/**
 * Paths in order of arrival, so the last one tells which request the server received most
 * recently.
 */
const requestedPaths = () => server.requests.map(({ path }) => path);
const asDemo = () => signIn(DEMO_LOGIN.email, DEMO_LOGIN.password);

type Fault = Parameters<LocalServer['failNext']>[1];
/**
 * A string is sent as it is, which allows bodies that aren't JSON, such as a page of HTML.
 */
const reply = (body: object | string, status = 200, headers = {}): Fault => ({
  status,
  headers,
  body: typeof body === 'string' ? body : JSON.stringify(body),
});
const register = () => signUp('new@wemblix.example', 'secret-1', 'New');
/**
 * The header has a token although the body has none. Signing up must then report the pending
 * confirmation and not store that token.
 */
const confirmLater = reply({ token: null }, 200, { 'set-auth-token': 'early' });
/**
 * Each row has a title, the endpoint that fails, its response, the attempt, and the expected error
 * text or result.
 */
const failures: [string, string, Fault, () => Promise<unknown>, unknown][] = [
  [
    'a wrong password',
    'sign-in/email',
    reply({ code: 'INVALID_OTP' }, 401),
    asDemo,
    'Invalid code',
  ],
  [
    'a gateway',
    'sign-in/email',
    reply('<h1>'),
    asDemo,
    'The server had a problem. Try again in a moment.',
  ],
  [
    'a closed server',
    'sign-in/email',
    reply({ message: 'Closed until 5 pm.' }, 503),
    asDemo,
    'Closed until 5 pm.',
  ],
  ['no session', 'sign-in/email', reply({}), asDemo, 'Sign-in did not return a session'],
  ['no connection', 'sign-in/email', 'cutBefore', asDemo, 'Could not reach the server'],
  [
    'an address to confirm',
    'sign-up/email',
    confirmLater,
    register,
    { verificationRequired: true },
  ],
];

test.each(failures)('%s does not sign in', async (_, endpoint, fault, attempt, outcome) => {
  const token = await loadSessionToken();
  server.failNext(endpoint, fault);
  // Turns a rejection into its text, so that rows with an error and the row with a result can be
  // compared in the same way.
  expect(await attempt().catch((error) => errorText(error))).toEqual(outcome);
  expect(await loadSessionToken()).toBe(token);
});

test.each([
  ['another server', () => saveApiBase('https://other.example')],
  ['a newer session', register],
])('drops a late sign-in response for %s', async (_, move) => {
  await signOut();
  const release = server.hold('sign-in/email');
  const late = asDemo();
  // Waits until the held request has reached the server. Otherwise the move could come before the
  // sign-in has started, and the response wouldn't be late.
  while (requestedPaths().at(-1) !== 'sign-in/email') await new Promise(setImmediate);
  await move();
  const token = await loadSessionToken();
  release();
  await expect(late).rejects.toThrow('Could not continue');
  // The token is still the one from after the move, so the late response has stored nothing.
  expect(await loadSessionToken()).toBe(token);
});

test.each([
  ['sign-out', signOut],
  ['deletion of the account', () => deleteAccount(DEMO_LOGIN.password)],
])('a slow %s does not end a session that started meanwhile', async (_, leave) => {
  // Both ways to leave send this request first, so holding it stops them before they end the
  // session.
  const release = server.hold('notifications/unregisterPush');
  // Leaving may fail because the session has changed. Only the new session matters here.
  const leaving = leave().catch(() => {});
  while (requestedPaths().at(-1) !== 'notifications/unregisterPush')
    await new Promise(setImmediate);
  // The new token is still being stored when the server responds.
  const write = device.setItemAsync.getMockImplementation()!;
  device.setItemAsync.mockImplementation(async (...record) => {
    await new Promise((resolve) => setTimeout(resolve, 100));
    return write(...record);
  });
  const generation = currentSessionGeneration();
  const signingIn = asDemo();
  // The generation changes before the delayed write has finished, so the release falls between the
  // two.
  while (currentSessionGeneration() === generation) await new Promise(setImmediate);
  release();
  await Promise.all([leaving, signingIn]);
  // The mock is shared by the tests, so its normal behavior has to be put back.
  device.setItemAsync.mockImplementation(write);
  expect(await rpc('me')).toMatchObject({ email: DEMO_LOGIN.email });
});

test('signs out while offline, and clears the selected space', async () => {
  await selectSpace('space-studio');
  // No request can reach the server from here on, so the sign-out has to clear the local state
  // without an answer.
  await server.leave();
  await signOut();
  expect([await loadSessionToken(), selectedSpaceId()]).toEqual(['', null]);
});

test('registers for push again if the account could not be deleted', async () => {
  await expect(deleteAccount('wrong')).rejects.toThrow('Invalid password');
  // Leaves out the last request, which follows the refusal, and compares the two before it: push
  // is unregistered before the deletion is sent.
  expect(requestedPaths().slice(-3, -1)).toEqual(['notifications/unregisterPush', 'delete-user']);
  expect(registerPush).toHaveBeenCalledTimes(1);
  expect(await rpc('me')).toMatchObject({ email: DEMO_LOGIN.email });

  await deleteAccount(DEMO_LOGIN.password);
  // Still one call, from the failed attempt: after a successful deletion, the device isn't
  // registered again.
  expect(registerPush).toHaveBeenCalledTimes(1);
  expect(await loadSessionToken()).toBe('');
});

// The page arrives with status 200, so the status alone would look like success. Each request has
// to check the body as well.
test.each([
  ['email-otp/send-verification-otp', () => sendSignInCode('a@wemblix.example')],
  ['request-password-reset', () => requestPasswordReset('a@wemblix.example', '')],
  ['update-user', () => updateAccountName('Grace')],
  ['delete-user', () => deleteAccount(DEMO_LOGIN.password)],
])('%s rejects the page of a captive portal', async (endpoint, ask) => {
  server.failNext(endpoint, reply('<h1>Welcome on board</h1>'));
  await expect(ask()).rejects.toThrow('The server had a problem. Try again in a moment.');
  // The name is unchanged and the session still works, also after the attempts to rename or delete
  // the account.
  expect(await rpc('me')).toMatchObject({ name: 'Ada' });
});

test('recognizes a deletion whose response was lost', async () => {
  // `cutBefore` drops the request before the server acts on it, so the account still exists.
  // `cutAfter` below loses the response after the server has acted.
  server.failNext('delete-user', 'cutBefore');
  const token = await loadSessionToken();
  await expect(deleteAccount(DEMO_LOGIN.password)).rejects.toThrow('Could not reach the server');
  expect(await rpc('me')).toMatchObject({ email: DEMO_LOGIN.email });

  // Meanwhile, the server rejects other requests.
  server.failNext('delete-user', 'cutAfter');
  const release = server.holdAnswers('delete-user');
  const deletion = deleteAccount(DEMO_LOGIN.password);
  // Asks the account store directly with the old token, since a request through the app could
  // affect the session.
  const isDeleted = () =>
    server.accounts.accountOf({ authorization: `Bearer ${token}` }) === undefined;
  while (!isDeleted()) await new Promise(setImmediate);
  // This 401 arrives while the deletion is still waiting for its response. It must not disturb the
  // deletion, which then succeeds.
  await expect(rpc('me')).rejects.toMatchObject({ status: 401 });
  release();
  await deletion;
  expect(await loadSessionToken()).toBe('');
});

test('does not take a session that ended before for a deleted account', async () => {
  const isDeletionSent = () => requestedPaths().includes('delete-user');
  server.failNext('notifications/unregisterPush', { status: 500 }, { status: 500 });
  // A body of `null` means that there is no session. The deletion must then fail before it is
  // sent, or a missing session could later pass for a deleted account.
  server.failNext('get-session', reply('null'));
  await expect(deleteAccount(DEMO_LOGIN.password)).rejects.toThrow('Could not delete account');
  expect(isDeletionSent()).toBe(false);
  await deleteAccount(DEMO_LOGIN.password);
  expect(isDeletionSent()).toBe(true);

  await register();
  // The account still exists, but its sessions are gone. The app drops its token and yet reports
  // that the deletion failed.
  server.accounts.endSessions();
  await expect(deleteAccount('secret-1')).rejects.toThrow('Could not delete account');
  expect(await loadSessionToken()).toBe('');
});

// Each row names the request that is sent, the one that comes before it, and the task that sends
// both.
test.each([
  ['change-password', 'me', () => changePassword(DEMO_LOGIN.password, 'secret-2')],
  ['delete-user', 'notifications/unregisterPush', () => deleteAccount(DEMO_LOGIN.password)],
])('%s is not sent to a server that was selected during "%s"', async (endpoint, first, send) => {
  const other = await startLocalServer();
  const release = server.hold(first);
  const sent = send().catch(() => 'refused');
  while (requestedPaths().at(-1) !== first) await new Promise(setImmediate);
  await saveApiBase(other.address);
  release();
  expect(await sent).toBe('refused');
  // The request contains the password, so it must not go to a server that was selected after the
  // task began.
  expect(other.requests.map(({ path }) => path)).not.toContain(endpoint);
  await other.stop();
});

test('signs in after a sign-up whose response was lost', async () => {
  // The server has created the account, but the app doesn't get the session. `register` still has
  // to end signed in.
  server.failNext('sign-up/email', 'cutAfter');
  await register();
  expect(await rpc('me')).toMatchObject({ email: 'new@wemblix.example' });
});

test('does not report a code as invalid if a sign-in with a lost response has used it', async () => {
  const { email } = DEMO_LOGIN;
  await sendSignInCode(email);
  const code = server.accounts.codes.get(email)!;
  await expect(signInWithCode(email, '000000')).rejects.toThrow('Invalid code');
  // The server accepts the code and uses it up, but the app never learns about it.
  server.failNext('sign-in/email-otp', 'cutAfter');
  await expect(signInWithCode(email, code)).rejects.toThrow('Could not reach the server');
  // Another code is still reported as invalid. The message below is for the code that was sent
  // when the response got lost.
  await expect(signInWithCode(email, '000000')).rejects.toThrow('Invalid code');
  await expect(signInWithCode(email, code)).rejects.toThrow('Request a new code');
});

test('keeps session and files after a password change whose response was lost', async () => {
  const filesOfSession = async () => artifactCacheSession(await loadSessionToken());
  const [token, files] = [await loadSessionToken(), await filesOfSession()];
  // The password has changed, but the response with the new session is lost. The next two faults
  // also make the first attempts to check the session and sign in fail.
  server.failNext('change-password', 'cutAfter');
  server.failNext('get-session', 'cutBefore');
  server.failNext('sign-in/email', { status: 503 });
  await changePassword(DEMO_LOGIN.password, 'secret-2');
  expect(await rpc('me')).toMatchObject({ email: DEMO_LOGIN.email });
  expect(await loadSessionToken()).not.toBe(token);
  // The token is new, but the files must stay under the same name, or the cached ones would no
  // longer be found.
  expect(await filesOfSession()).toBe(files);

  // This time the server hasn't changed the password, so the error has to reach the user.
  server.failNext('change-password', 'cutBefore');
  await expect(changePassword('secret-2', 'secret-3')).rejects.toThrow(
    'Could not reach the server',
  );
});

test('does not change a password twice if storing the session failed', async () => {
  const change = (password: string) => changePassword(DEMO_LOGIN.password, password);
  const changes = () => requestedPaths().filter((path) => path === 'change-password').length;
  // Stores the space, so that the session is the next record to be written.
  await selectSpace('space-home');
  device.setItemAsync.mockRejectedValueOnce(new Error('The device is full'));
  await expect(change('secret-2')).rejects.toThrow('The device is full');
  // The new session is already in use, although it couldn't be stored.
  expect(await rpc('me')).toMatchObject({ email: DEMO_LOGIN.email });

  // Repeating the same change only finishes the storing, so the count stays at 1.
  await change('secret-2');
  expect(changes()).toBe(1);
  // The old password is no longer valid. This change differs from the finished one, so it is sent
  // and refused, which makes 2.
  await expect(change('secret-3')).rejects.toThrow('Invalid password');
  expect(changes()).toBe(2);

  // A different change is sent, although the pending token can be stored now.
  device.setItemAsync.mockRejectedValueOnce(new Error('The device is full'));
  await expect(changePassword('secret-2', 'secret-3')).rejects.toThrow('The device is full');
  // The server has already accepted `secret-3`, so `secret-2` is wrong by now. The refusal shows
  // that the request was really sent.
  await expect(changePassword('secret-2', 'secret-4')).rejects.toThrow('Invalid password');
});

test('supports older servers', async () => {
  // Without this endpoint, the app assumes an account with a password and no SSO.
  server.failNext('account-security', reply('Not found', 404));
  expect(await fetchAccountSecurity()).toMatchObject({ hasPassword: true, sso: null });
  const older = { passwordReset: true, resetUrl: null };
  server.failNext('capabilities', reply(older));
  // Fields that the response lacks get defaults, while those it has are kept.
  expect(await passwordResetCapabilities()).toEqual({ ...older, sso: null, passwordAuth: true });
});

// A blank name, one of 81 characters and one in the form of a UUID are refused before any request
// is sent.
test.each(['  ', 'x'.repeat(81), '3f2b8c1e-9a4d-4e6f-8b7a-1c2d3e4f5a6b'])(
  'rejects the name "%s"',
  async (name) => {
    await expect(updateAccountName(name)).rejects.toThrow('Could not update name');
    expect(requestedPaths()).not.toContain('update-user');
  },
);
