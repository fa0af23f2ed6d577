/** @jest-environment node */
import { DEMO_LOGIN, type LocalServer } from '../../../localServer/src';
import { saveApiBase } from '../session/changeServer';
import { artifactCacheSession } from '../session/fileNamespace';
import { loadSessionToken } from '../session/sessionToken';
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

const device: Record<'setItemAsync', jest.Mock> = jest.requireMock('expo-secure-store');
const registerPush = jest.fn();
connectPushRegistration(registerPush);

let server: LocalServer;
beforeEach(async () => {
  registerPush.mockClear();
  server = await signedInServer();
});
afterEach(() => server.stop());
const asked = () => server.requests.map(({ path }) => path);
const asDemo = () => signIn(DEMO_LOGIN.email, DEMO_LOGIN.password);

type Fault = Parameters<LocalServer['failNext']>[1];
const reply = (body: object | string, status = 200, headers = {}): Fault => ({
  status,
  headers,
  body: typeof body === 'string' ? body : JSON.stringify(body),
});
const register = () => signUp('new@wemblix.example', 'secret-1', 'New');
const confirmLater = reply({ token: null }, 200, { 'set-auth-token': 'early' });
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

test.each(failures)('%s signs nobody in', async (_, endpoint, fault, attempt, outcome) => {
  const token = await loadSessionToken();
  server.failNext(endpoint, fault);
  expect(await attempt().catch((error) => error.message)).toEqual(outcome);
  expect(await loadSessionToken()).toBe(token);
});

test.each([
  ['another server', () => saveApiBase('https://other.example')],
  ['a newer session', register],
])('a sign-in that comes late is not kept for %s', async (_, move) => {
  await signOut();
  const release = server.hold('sign-in/email');
  const late = asDemo();
  while (asked().at(-1) !== 'sign-in/email') await new Promise(setImmediate);
  await move();
  const token = await loadSessionToken();
  release();
  await expect(late).rejects.toThrow('Could not continue');
  expect(await loadSessionToken()).toBe(token);
});

test.each([
  ['sign-out', signOut],
  ['deletion of the account', () => deleteAccount(DEMO_LOGIN.password)],
])('a slow %s leaves whoever has signed in meanwhile alone', async (_, leave) => {
  const release = server.hold('notifications/unregisterPush');
  const leaving = leave().catch(() => {});
  while (asked().at(-1) !== 'notifications/unregisterPush') await new Promise(setImmediate);
  await asDemo();
  release();
  await leaving;
  expect(await rpc('me')).toMatchObject({ email: DEMO_LOGIN.email });
});

test('signing out works without the server, and takes the space along', async () => {
  await selectSpace('space-studio');
  await server.leave();
  await signOut();
  expect([await loadSessionToken(), selectedSpaceId()]).toEqual(['', null]);
});

test('a device whose account could not be deleted is registered for pushes again', async () => {
  await expect(deleteAccount('wrong')).rejects.toThrow('Invalid password');
  expect(asked().slice(-3, -1)).toEqual(['notifications/unregisterPush', 'delete-user']);
  expect(registerPush).toHaveBeenCalledTimes(1);
  expect(await rpc('me')).toMatchObject({ email: DEMO_LOGIN.email });

  await deleteAccount(DEMO_LOGIN.password);
  expect(registerPush).toHaveBeenCalledTimes(1);
  expect(await loadSessionToken()).toBe('');
});

test.each([
  ['email-otp/send-verification-otp', () => sendSignInCode('a@wemblix.example')],
  ['request-password-reset', () => requestPasswordReset('a@wemblix.example', '')],
  ['update-user', () => updateAccountName('Grace')],
  ['delete-user', () => deleteAccount(DEMO_LOGIN.password)],
])('the login page of a network is no answer to "%s"', async (endpoint, ask) => {
  server.failNext(endpoint, reply('<h1>Welcome on board</h1>'));
  await expect(ask()).rejects.toThrow('The server had a problem. Try again in a moment.');
  expect(await rpc('me')).toMatchObject({ name: 'Ada' });
});

test('a deletion whose answer is lost is still known to have worked', async () => {
  server.failNext('delete-user', 'cutBefore', 'cutAfter');
  await expect(deleteAccount(DEMO_LOGIN.password)).rejects.toThrow('Could not reach the server');
  expect(await rpc('me')).toMatchObject({ email: DEMO_LOGIN.email });

  await deleteAccount(DEMO_LOGIN.password);
  expect(await loadSessionToken()).toBe('');
});

test('an account whose answer is lost is made, and signed in', async () => {
  server.failNext('sign-up/email', 'cutAfter');
  await register();
  expect(await rpc('me')).toMatchObject({ email: 'new@wemblix.example' });
});

test('a code that was used by a sign-in without an answer is not called wrong', async () => {
  const { email } = DEMO_LOGIN;
  await sendSignInCode(email);
  const code = server.accounts.codes.get(email)!;
  await expect(signInWithCode(email, '000000')).rejects.toThrow('Invalid code');
  server.failNext('sign-in/email-otp', 'cutAfter');
  await expect(signInWithCode(email, code)).rejects.toThrow('Could not reach the server');
  await expect(signInWithCode(email, '000000')).rejects.toThrow('Invalid code');
  await expect(signInWithCode(email, code)).rejects.toThrow('Request a new code');
});

test('a changed password whose answer is lost costs neither the session nor its files', async () => {
  const filesOfSession = async () => artifactCacheSession(await loadSessionToken());
  const [token, files] = [await loadSessionToken(), await filesOfSession()];
  server.failNext('change-password', 'cutAfter');
  server.failNext('get-session', 'cutBefore');
  server.failNext('sign-in/email', { status: 503 });
  await changePassword(DEMO_LOGIN.password, 'secret-2');
  expect(await rpc('me')).toMatchObject({ email: DEMO_LOGIN.email });
  expect(await loadSessionToken()).not.toBe(token);
  expect(await filesOfSession()).toBe(files);

  server.failNext('change-password', 'cutBefore');
  await expect(changePassword('secret-2', 'secret-3')).rejects.toThrow(
    'Could not reach the server',
  );
});

test('a changed password whose session could not be stored is not changed twice', async () => {
  const change = (password: string) => changePassword(DEMO_LOGIN.password, password);
  const changes = () => asked().filter((path) => path === 'change-password').length;
  // The next record that the device gets is then that of the session.
  await selectSpace('space-home');
  device.setItemAsync.mockRejectedValueOnce(new Error('The device is full'));
  await expect(change('secret-2')).rejects.toThrow('The device is full');
  expect(await rpc('me')).toMatchObject({ email: DEMO_LOGIN.email });

  await change('secret-2');
  expect(changes()).toBe(1);
  await expect(change('secret-3')).rejects.toThrow('Invalid password');
  expect(changes()).toBe(2);
});

test('an older server is taken for what it can do', async () => {
  server.failNext('account-security', reply('Not found', 404));
  expect(await fetchAccountSecurity()).toMatchObject({ hasPassword: true, sso: null });
  const older = { passwordReset: true, resetUrl: null };
  server.failNext('capabilities', reply(older));
  expect(await passwordResetCapabilities()).toEqual({ ...older, sso: null, passwordAuth: true });
});

test.each(['  ', 'x'.repeat(81), '3f2b8c1e-9a4d-4e6f-8b7a-1c2d3e4f5a6b'])(
  'nobody is called "%s"',
  async (name) => {
    await expect(updateAccountName(name)).rejects.toThrow('Could not update name');
    expect(asked()).not.toContain('update-user');
  },
);
