/*
 * Runs the app against a local server and checks what its screens show while a password change
 * replaces the session token. `beginChange` holds the server's answer, so a test can open or
 * inspect a screen in between and then call the returned function. The last test checks that a new
 * account finds no data of the previous one.
 */
import { act, screen, waitFor } from '@testing-library/react-native';
import { router } from 'expo-router';

import { DEMO_LOGIN, type LocalServer } from '../../../localServer/src';
import { leaveAccount } from '../account/leaveAccount';
import { ArchivedBots } from '../chats/archivedChatsScreen';
import { getSearchInbox } from '../chats/chatDirectory';
import { changePassword } from '../server/passwordChange';
import { rpc } from '../server/procedureCall';
import { queryClient } from '../server/queryCache';
import { signOut, signUp } from '../server/signInRequests';
import { signedInServer } from '../server/testing/realServer';
import { OrganizationSettings } from '../spaces/organizationSettingsScreen';
import { VaultScreen } from '../vault/vaultScreen';
import { letAppFollow, openApp } from './testing/phone';

jest.mock('../platform/pushNotifications', () => require('../platform/pushNotifications.web'));

const screens = {
  organization: OrganizationSettings,
  'archived-bots': ArchivedBots,
  vault: VaultScreen,
};
const CONTENT = [
  ['organization', 'Create organization'],
  ['archived-bots', 'Basil'],
  ['vault', 'The farm’s shop'],
] as const;

let server: LocalServer;
beforeEach(async () => {
  server = await signedInServer();
  await openApp({ screens });
});
// The cache is emptied while the server still runs, so the next test has to load its content
// again.
afterEach(async () => {
  queryClient.clear();
  await server.stop();
});

const open = (name: string) => letAppFollow(async () => router.navigate(`/${name}`));

/** Starts to change the password. The server rejects the old token until `finish` is called. */
async function beginChange() {
  // The hold must be in place before the request starts, or the answer could arrive before the
  // test acts.
  const release = server.holdAnswers('change-password');
  const change = changePassword(DEMO_LOGIN.password, 'secret-2');
  const paths = () => server.requests.map(({ path }) => path);
  await waitFor(() => expect(paths()).toContain('change-password'));
  return async () => {
    release();
    await act(() => change);
  };
}

test.each(CONTENT)('"%s" loads if it was opened while the password changes', async (name, text) => {
  const finish = await beginChange();
  await open(name);
  // Without this check, the test would also pass if the content had loaded before the change was
  // finished.
  expect(screen.queryByText(text)).toBeNull();
  await finish();
  await screen.findByText(text);
});

test.each(CONTENT)('"%s" stays visible while the password changes', async (name, text) => {
  await open(name);
  await screen.findByText(text);
  const finish = await beginChange();
  await finish();
  // `getByText` does not wait, unlike `findByText`, so content that vanished and was loading again
  // would fail here.
  screen.getByText(text);
});

test('another user sees nothing of the previous one, even after a new token', async () => {
  await open('vault');
  await screen.findByText('The farm’s shop');
  await rpc('spaces/list');
  await (await beginChange())();
  // Proves that there was something to clear; otherwise the empty list below would mean nothing.
  expect(getSearchInbox()).not.toEqual([]);

  await letAppFollow(async () => {
    await signOut();
    await leaveAccount();
    await signUp('new@wemblix.example', 'secret-1', 'New');
  });
  expect(getSearchInbox()).toEqual([]);
  const cached = queryClient.getQueryCache().getAll();
  // Searches the state of the cached queries for a word from the vault entry seen above.
  expect(JSON.stringify(cached.map(({ state }) => state))).not.toContain('farm');
});
