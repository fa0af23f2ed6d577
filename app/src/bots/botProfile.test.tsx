/*
 * Tests the bot profile inside a router and against a local server, so that pausing, archiving and
 * deleting run through real requests and navigation. Each test signs in to its own server and
 * opens the profile on top of other screens, which lets it check where the user ends up. Alerts
 * pick their last button unless a test overrides that.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { router, Stack } from 'expo-router';
import { renderRouter } from 'expo-router/testing-library';
import { Text } from 'react-native';

import type { LocalServer } from '../../../localServer/src';
import { presentAlert } from '../platform/alertDialog';
import { rpc } from '../server/procedureCall';
import { signedInServer } from '../server/testing/realServer';
import { selectSpace } from '../session/spaceSelection';
import { useEditor } from '../ui/editor';
import { BotProfile } from './botProfileScreen';

// Avatars need functions that the mock of `react-native-reanimated` in expo-router lacks.
jest.mock('../avatars/botAvatar', () => ({ BotAvatar: () => null }));
// The native menu can't be rendered in tests.
jest.mock('../ui/menu', () => jest.requireActual('../ui/menu.web'));
/** Confirms all alerts. */
jest.mock('../platform/alertDialog', () => ({
  presentAlert: jest.fn(async ({ buttons }) => buttons.length - 1),
}));

/**
 * A screen with unsaved changes, because the draft 'Choir' differs from the saved ''. Its text
 * shows the last test that going back reaches it.
 */
function GroupSettings() {
  useEditor({ draft: 'Choir', saved: '', save: async () => {} });
  return <Text>Choir</Text>;
}

const routes = {
  _layout: () => <Stack />,
  index: () => <Text>Home</Text>,
  thread: () => <Text>The chat</Text>,
  'group-settings': GroupSettings,
  'bot-profile': BotProfile,
};

let server: LocalServer;
beforeEach(async () => {
  server = await signedInServer();
  await selectSpace('space-home');
  await rpc('spaces/list');
});
afterEach(() => server.stop());

/**
 * Stacks home, `from` and the profile in this order. The notification switch is rendered only once
 * the bot's record has loaded, so after waiting for it the pause state is known as well.
 */
async function openProfile(botId: string, from = '/thread') {
  await renderRouter(routes, { initialUrl: '/' });
  // Must come after `renderRouter`, which turns on fake timers. The requests to the local server
  // need real time.
  jest.useRealTimers();
  await act(() => router.push(from));
  await act(() => router.push({ pathname: '/bot-profile', params: { botId } }));
  await screen.findByRole('switch', { name: 'Notifications' });
}
const choose = async (action: string) => {
  await fireEvent.press(screen.getByRole('button', { name: 'Bot actions' }));
  await fireEvent.press(await screen.findByRole('menuitem', { name: action }));
};

test('shows at once whether the bot is paused', async () => {
  await openProfile('bot-otto');
  await choose('Pause');
  await screen.findByText('Paused');
  // This request doesn't go through the profile, so the text can vanish only if the screen follows
  // changes made elsewhere.
  await act(() => rpc('bots/resume', { botId: 'bot-otto' }));
  await waitFor(() => expect(screen.queryByText('Paused')).toBeNull());
});

test('the leader cannot be paused, and archiving does not navigate after the profile is closed', async () => {
  await openProfile('bot-mira');
  await fireEvent.press(screen.getByRole('button', { name: 'Bot actions' }));
  expect(screen.queryByRole('menuitem', { name: 'Pause' })).toBeNull();

  // Keeps the request pending until `answer()` is called, so the profile is already closed when
  // archiving ends. The chat must then stay on top.
  const answer = server.hold('bots/archive');
  await fireEvent.press(screen.getByRole('menuitem', { name: 'Archive' }));
  await act(() => router.back());
  answer();
  await waitFor(() => expect(server.world.bots.get('bot-mira')?.archivedAt).toBeTruthy());
  expect(screen.getByText('The chat')).toBeTruthy();
});

test('deleting the bot returns to the inbox', async () => {
  await openProfile('bot-otto');
  await choose('Delete…');
  await screen.findByText('Home');
  // Home, chat and profile were open, so an empty history shows that the stack was cleared and not
  // just covered by another home screen.
  expect(router.canGoBack()).toBe(false);
});

test.each(['Archive', 'Delete…'])('%s asks before it discards unsaved changes', async (action) => {
  await openProfile('bot-otto', '/group-settings');
  // Drops the requests from loading the profile, so that the check below sees only those that the
  // action sends.
  server.requests.length = 0;
  // Answers the next alert with index 0 instead of the last button, so the user declines once.
  // Clearing the mock first makes `calls[0]` the question of this test.
  jest.mocked(presentAlert).mockClear().mockResolvedValueOnce(0);
  await choose(action);
  const [question] = jest.mocked(presentAlert).mock.calls[0]!;
  expect(question.title).toBe('Save changes?');
  expect(server.requests).toEqual([]);
  await act(() => router.back());
  screen.getByText('Choir');
});
