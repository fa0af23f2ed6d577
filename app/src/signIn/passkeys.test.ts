/*
 * Tests the passkey flows against a local server, with the device's credential manager and the
 * alert replaced by mocks. Requests go to a domain name that the fetch wrapper maps to the local
 * server, because the code under test compares the server's host with the passkey domain.
 * `respondNext` scripts single answers of the server, and the other requests reach its real
 * handlers.
 */
import { passkeyOfferDismissedKey } from '@wemblix/client/signIn';
import { create, get } from 'react-native-passkeys';

import type { LocalServer } from '../../../localServer/src';
import { presentAlert } from '../platform/alertDialog';
import { readStored } from '../platform/secureStore';
import { passwordResetCapabilities } from '../server/signInRequests';
import { signedInServer } from '../server/testing/realServer';
import { saveApiBase } from '../session/changeServer';
import { loadSessionToken, saveSessionToken } from '../session/sessionToken';
import { offerPasskeyOnce, passkeysAvailable, signInWithPasskey } from './passkeys';

// `get` and `create` have no default result, so a test has to script each dialog that it expects.
jest.mock('react-native-passkeys', () => ({
  isSupported: () => true,
  get: jest.fn(),
  create: jest.fn(),
}));
// The build allows one domain here. Options for 'other.example' are therefore refused.
jest.mock('expo-constants', () => ({
  __esModule: true,
  default: { expoConfig: { extra: { passkeyRpIds: ['wemblix.example'] } } },
}));
jest.mock('../platform/alertDialog', () => ({ presentAlert: jest.fn() }));
const device = { get: get as jest.Mock, create: create as jest.Mock };

const ADDRESS = 'https://eu.wemblix.example';
let server: LocalServer;
let token: string;
/**
 * Taken once when the module loads, so the wrappers set in `beforeEach` call the real fetch and
 * don't wrap each other.
 */
const connect = globalThis.fetch;

beforeEach(async () => {
  server = await signedInServer();
  // Kept because the tests start without a session after the change of address: one expects an
  // empty token at its end, and the offer test saves this token again.
  token = await loadSessionToken();
  // Passkeys need a domain name, so requests to it are redirected to the local server.
  globalThis.fetch = (input, init) => connect(String(input).replace(ADDRESS, server.address), init);
  await saveApiBase(ADDRESS);
});
afterEach(() => server.stop());

/**
 * Despite its name, `failNext` serves here to script a successful answer with status 200.
 */
const respondNext = (path: string, body: object, headers?: Record<string, string>) =>
  server.failNext(path, { status: 200, body: JSON.stringify(body), headers });
/**
 * The value contains an escape on purpose: 'c%20d' must come back unchanged, not as 'c d'.
 */
const challenge = { 'set-cookie': '__Secure-better-auth.better-auth-passkey=c%20d; Path=/' };
const START = 'passkey/generate-authenticate-options';
const FINISH = 'passkey/verify-authentication';

test('signs in, sending the challenge back in its own cookie', async () => {
  const options = { rpId: 'wemblix.example', challenge: 'x' };
  respondNext(START, options, challenge);
  respondNext(FINISH, { session: { token } });
  device.get.mockResolvedValueOnce({ id: 'key' });
  // Both calls start before either has finished. The second finds the first one running and
  // resolves to false without a dialog.
  const [first, second] = [signInWithPasskey(), signInWithPasskey()];
  expect(await second).toBe(false);
  expect(await first).toBe(true);
  expect(device.get.mock.calls).toEqual([[options]]);
  const { headers, body } = server.requests.find(({ path }) => path === FINISH)!;
  expect(headers.cookie).toBe('__Secure-better-auth.better-auth-passkey=c%20d');
  expect(JSON.parse(body)).toEqual({ response: { id: 'key' } });
  expect(await loadSessionToken()).toBe(token);
});

test('returns false when the user cancels, and rejects for any other error', async () => {
  // In order: the user cancels, the device fails in another way, the server sends no challenge
  // cookie, and the server names a foreign domain. The last two stop before the dialog, so they
  // script no failure; an unused one would leak into a later call.
  const tries: [options: object, headers: object | undefined, failure: Error | null][] = [
    [{ rpId: 'wemblix.example' }, challenge, new Error('User Cancelled the selector')],
    [{ rpId: 'wemblix.example' }, challenge, new Error('NoCredential')],
    [{ rpId: 'wemblix.example' }, undefined, null],
    [{ rpId: 'other.example' }, challenge, null],
  ];
  const outcomes: unknown[] = [];
  for (const [options, headers, failure] of tries) {
    respondNext(START, options, headers as Record<string, string>);
    if (failure) device.get.mockRejectedValueOnce(failure);
    outcomes.push(await signInWithPasskey().catch(({ message }) => message));
  }
  const could = 'Could not continue';
  expect(outcomes).toEqual([false, could, could, could]);
  expect(await loadSessionToken()).toBe('');
});

const offered = {
  ...{ sso: null, passwordAuth: true, passwordReset: false, resetUrl: null },
  ...{ passkeyRpId: 'wemblix.example', nativePasskeys: { ios: true, android: true } },
};

test('passkeys are only available for servers of the app’s own domain over https', async () => {
  respondNext('capabilities', offered);
  const capabilities = await passwordResetCapabilities();
  expect(await passkeysAvailable(capabilities)).toBe(true);
  expect(await passkeysAvailable({ ...capabilities, nativePasskeys: undefined })).toBe(false);
  expect(await passkeysAvailable({ ...capabilities, passkeyRpId: 'example' })).toBe(false);
  // The capabilities are the same as in the successful check; only the saved address differs.
  await saveApiBase(server.address);
  expect(await passkeysAvailable(capabilities)).toBe(false);
});

test('offers a passkey to a new user once', async () => {
  await saveSessionToken(token);
  const owner = server.accounts.accountOf({ authorization: `Bearer ${token}` })!;
  // The answer 0 declines the offer, as the missing call of `create` confirms.
  const alert = (presentAlert as jest.Mock).mockResolvedValue(0);
  const offer = (isWanted: boolean) => {
    respondNext('capabilities', offered);
    return offerPasskeyOnce(owner.userId, () => isWanted);
  };
  // An unwanted offer is not counted, so the next call may still ask. The third call finds the
  // user already checked and shows nothing.
  await offer(false);
  expect(alert).not.toHaveBeenCalled();
  await offer(true);
  await offer(true);
  expect(alert).toHaveBeenCalledTimes(1);
  expect(device.create).not.toHaveBeenCalled();
  expect(await readStored(passkeyOfferDismissedKey(owner.userId))).toBe('1');
});
