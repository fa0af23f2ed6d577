/*
 * Tests the settings of a group through the real router and a local server, from the controls on
 * the screen to the requests that arrive. Each test starts its own server, opens the settings on
 * top of a chat and then acts like a user. The server can fail, cut or hold a request, which shows
 * how the screen handles errors, lost responses and leaving early.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import { router, Stack } from 'expo-router';
import { renderRouter } from 'expo-router/testing-library';
import { Text } from 'react-native';

import type { LocalServer } from '../../../localServer/src';
import { rpc } from '../server/procedureCall';
import { signedInServer } from '../server/testing/realServer';
import { selectSpace } from '../session/spaceSelection';
import { GroupSettingsScreen } from './groupSettingsScreen';

// Avatars need functions that the mock of `react-native-reanimated` in expo-router lacks.
jest.mock('../avatars/botAvatar', () => ({ BotAvatar: () => null }));
/** Confirms all alerts. */
jest.mock('../platform/alertDialog', () => ({
  presentAlert: jest.fn(async ({ buttons }) => buttons.length - 1),
}));

/**
 * The inbox and the chat are only texts, which tell the tests where the user ended up.
 */
const routes = {
  _layout: () => <Stack />,
  index: () => <Text>Home</Text>,
  'group-thread': () => <Text>The chat</Text>,
  'group-settings': GroupSettingsScreen,
};

let server: LocalServer;
beforeEach(async () => {
  server = await signedInServer();
  await selectSpace('space-home');
  await rpc('spaces/list');
});
afterEach(() => server.stop());

/**
 * Builds the stack of home, chat and settings. Closing the settings once thus shows "The chat",
 * and returning to the inbox shows "Home".
 */
async function openSettings() {
  await renderRouter(routes, { initialUrl: '/' });
  // The tests wait for answers from a running server, so time has to pass for real.
  jest.useRealTimers();
  await act(() => router.push('/group-thread'));
  await act(() =>
    router.push({ pathname: '/group-settings', params: { groupId: 'group-launch' } }),
  );
  // The count appears once the group is known, so the switches exist from here on.
  await screen.findByText('Members (3)');
}
const switchOf = (name: string) => screen.getByRole('switch', { name });
const toggle = (name: string, on: boolean) => fireEvent(switchOf(name), 'valueChange', on);
const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }));
/**
 * Includes requests that failed, so a repeated save appears more than once.
 */
const updates = () =>
  server.requests
    .filter(({ path }) => path === 'groups/update')
    .map(({ body }) => JSON.parse(body).json);

test('saves only changed fields, including a new order of the members', async () => {
  // An archived bot remains a member, although no list contains it.
  server.world.bots.get('bot-juno')!.archivedAt = new Date().toISOString();
  await openSettings();
  await toggle('Juno', false);
  await toggle('Otto', false);
  // Without Juno and Otto only Mira is left, which is below the minimum of 2.
  expect(screen.getByRole('button', { name: 'Save' })).toBeDisabled();
  screen.getByText('Pick 2–10');
  await toggle('Otto', true);
  await toggle('Mira', false);
  // Adding a member appends it. The selection goes from Mira to Mira, Otto, then to Otto, and ends
  // as Otto, Mira.
  await toggle('Mira', true);

  server.failNext('groups/update', { status: 400, body: '{"json":{"message":"No room"}}' });
  await press('Save');
  await screen.findByText('No room');
  await press('Save');
  await screen.findByText('The chat');
  const saved = { groupId: 'group-launch', botIds: ['bot-otto', 'bot-mira'] };
  // The name is missing since it didn't change, and the rejected save is repeated with the same
  // content.
  expect(updates()).toEqual([saved, saved]);
});

test('shows no error if only the response is lost, but if the group was deleted elsewhere', async () => {
  await openSettings();
  await fireEvent.changeText(screen.getByLabelText('Name'), 'Landing');
  // Two cuts are needed for an error to appear, since a save is tried again after the first one.
  server.failNext('groups/update', 'cutBefore', 'cutBefore');
  await press('Save');
  await screen.findByText('Could not reach the server');
  server.failNext('groups/update', 'cutAfter');
  await press('Save');
  await screen.findByText('The chat');
  // Two presses of "Save" led to two requests each. The last one succeeds although the cut request
  // before it had already been carried out.
  expect(updates()).toHaveLength(4);

  server.world.groups.delete('group-launch');
  await act(() =>
    router.push({ pathname: '/group-settings', params: { groupId: 'group-launch' } }),
  );
  await screen.findByText('Group not found');
});

test('going back during a save closes only one screen, and deleting the group returns to the inbox', async () => {
  await openSettings();
  await fireEvent.changeText(screen.getByLabelText('Name'), ' Landing ');
  const answer = server.hold('groups/update');
  await press('Save');
  // Leaves while the answer is held back. If the finished save closed a screen as well, the chat
  // would be gone and "Home" would show.
  await act(() => router.back());
  answer();
  await screen.findByText('The chat');
  expect(server.world.groups.get('group-launch')?.name).toBe('Landing');

  await act(() =>
    router.push({ pathname: '/group-settings', params: { groupId: 'group-launch' } }),
  );
  await screen.findByText('Members (3)');
  await press('Delete group');
  await screen.findByText('Home');
  // Neither the deleted group's chat nor its settings may remain below the inbox.
  expect(router.canGoBack()).toBe(false);
});
