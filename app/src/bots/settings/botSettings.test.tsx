/*
 * Runs the settings screen with real routes against a local server, and compares what is on the
 * screen with the records in `server.world`. Before each test, a user is signed in and the
 * settings of `bot-otto` are opened above a home screen, with "Advanced" expanded. Tests that need
 * another start go back and open the settings again. `failNext` makes requests fail and `hold`
 * delays their responses, so that the states in between can be checked.
 */
import type { Query } from '@tanstack/react-query';
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { router, Stack } from 'expo-router';
import { renderRouter } from 'expo-router/testing-library';
import { Text } from 'react-native';

import type { LocalServer } from '../../../../localServer/src';
import { presentAlert } from '../../platform/alertDialog';
import { rpc } from '../../server/procedureCall';
import { clearQueries, queryClient } from '../../server/queryCache';
import { signedInServer } from '../../server/testing/realServer';
import { BotSettingsScreen } from './botSettingsScreen';

// Avatars need functions that the mock of `react-native-reanimated` in expo-router lacks.
jest.mock('../../avatars/botAvatar', () => ({ BotAvatar: () => null }));
// The native menu can't be rendered in tests.
jest.mock('../../ui/menu', () => jest.requireActual('../../ui/menu.web'));
jest.mock('../../platform/alertDialog', () => ({ presentAlert: jest.fn(async () => 0) }));

const FAILURE = { status: 500 };

let server: LocalServer;
beforeEach(async () => {
  server = await signedInServer();
  await rpc('spaces/list');
  await renderRouter(
    { _layout: () => <Stack />, index: () => <Text>Home</Text>, 'bot-settings': BotSettingsScreen },
    { initialUrl: '/' },
  );
  // The test of archived bots waits for 50 ms with `setTimeout`, which would not end under fake
  // timers unless something advanced them.
  jest.useRealTimers();
  await openSettings();
});
afterEach(() => server.stop());

const showSettings = () =>
  act(() => router.push({ pathname: '/bot-settings', params: { botId: 'bot-otto' } }));

/**
 * The button toggles, so this relies on the section being collapsed at first, as it is without the
 * parameters `focus` and `model`. It has to be awaited because the screen holds it back while the
 * cards above it load.
 */
async function openSettings() {
  await showSettings();
  await fireEvent.press(await screen.findByRole('button', { name: 'Advanced' }));
}

const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }));
/**
 * Looks up the record on each call, so that an assertion sees the state after the latest request.
 */
const bot = () => server.world.bots.get('bot-otto')!;

test('keeps the edits and shows the error if saving fails', async () => {
  const field = () => screen.getByLabelText('Instructions');
  const saved = bot().instructions;
  // A line break at the end alone doesn't count as a change, so the save bar stays hidden.
  await fireEvent.changeText(field(), `${saved}\n`);
  expect(screen.queryByRole('button', { name: 'Save' })).toBeNull();

  await fireEvent.changeText(field(), 'Keep the books.');
  server.failNext('bots/update', FAILURE);
  await press('Save');
  await screen.findByRole('alert');
  expect(field()).toHaveProp('value', 'Keep the books.');

  // The switch is saved on its own, without "Save". Its success must not remove the error of the
  // failed save, which still applies to the draft.
  await fireEvent.press(screen.getByRole('switch', { name: 'Manage other bots' }));
  await waitFor(() => expect(bot().fleetManagement).toBe(false));
  expect(screen.getByRole('alert')).toBeTruthy();

  await press('Save');
  await screen.findByText('Home');
  expect(bot().instructions).toBe('Keep the books.');
  // The errors appeared in the form while it was open, so no dialog was needed.
  expect(presentAlert).not.toHaveBeenCalled();
});

test('changes of an archived bot stay on the screen', async () => {
  await act(() => router.back());
  await rpc('bots/archive', { botId: 'bot-otto' });
  await openSettings();
  const control = () => screen.getByRole('switch', { name: 'Manage other bots' });
  for (const isOn of [false, true]) {
    await fireEvent.press(control());
    await waitFor(() => expect(bot().fleetManagement).toBe(isOn));
    // The server has the new value before the screen has necessarily handled the response. The
    // pause gives a late update the time to flip the switch back, which the next check would then
    // notice.
    await act(() => new Promise((resolve) => setTimeout(resolve, 50)));
    if (isOn) expect(control()).toBeChecked();
    else expect(control()).not.toBeChecked();
  }
});

test('open work and memory load with the bot, and appear together with "Advanced"', async () => {
  await act(() => router.back());
  clearQueries();
  // Forgets the requests of the first opening. Otherwise `memory/list` would already be in the log
  // and the check below would pass at once.
  server.requests.length = 0;
  const respond = server.hold('bots/get');
  const respondWithMemory = server.hold('memory/list');
  await showSettings();
  const paths = () => server.requests.map(({ path }) => path);
  // `bots/get` is still held here, so this passes only if the memory is requested without waiting
  // for the bot.
  await waitFor(() => expect(paths()).toContain('memory/list'));
  respond();
  await screen.findByText('Notifications');
  expect(screen.queryByText('Advanced')).toBeNull();
  respondWithMemory();
  await screen.findByText('Advanced');
  for (const card of ['Open work', 'Memory']) expect(screen.getByText(card)).toBeTruthy();
});

test('new open work can be saved after another device has completed the rest', async () => {
  await fireEvent.press(await screen.findByRole('button', { name: 'Add open work' }));
  // The button in the card has the same label as the field of the dialog, which comes last.
  const field = () => screen.getAllByLabelText('Add open work').at(-1)!;
  await fireEvent.changeText(field(), 'Count the cash');
  const list = { predicate: ({ queryKey }: Query) => queryKey.includes('openWork') };
  // Empties the cached list as if the last item had been completed elsewhere. The card with the
  // button disappears, but the dialog and its text must survive.
  await act(async () => void queryClient.setQueriesData(list, []));
  await waitFor(() => expect(screen.queryByText('Open work')).toBeNull());
  expect(field().props.value).toBe('Count the cash');
  await press('Save');
  await screen.findByText('Count the cash', { includeHiddenElements: true });
});

test('MCP servers that failed to load are not reported as missing', async () => {
  await act(() => router.back());
  clearQueries();
  server.failNext('mcp/servers/list', { status: 400 });
  await openSettings();
  await screen.findByRole('alert');
  expect(screen.queryByText('No MCP servers assigned to this bot yet.')).toBeNull();
});

test('reverts a switch that could not be saved, and shows an alert if the screen is closed', async () => {
  const control = () => screen.getByRole('switch', { name: 'Manage other bots' });
  // The request is retried once.
  server.failNext('bots/update', FAILURE, FAILURE);
  await fireEvent.press(control());
  // The switch moves before the server has answered, and moves back once the request has finally
  // failed.
  expect(control()).not.toBeChecked();
  await screen.findByRole('alert');
  expect(control()).toBeChecked();

  const respond = server.hold('bots/update');
  await fireEvent.press(control());
  expect(screen.queryByRole('alert')).toBeNull();
  await act(() => router.back());
  // Without its bot, the held request fails when it is released. The form is gone by then, so the
  // error has to appear in a dialog.
  server.world.bots.delete('bot-otto');
  respond();
  await waitFor(() =>
    expect(presentAlert).toHaveBeenCalledWith(
      expect.objectContaining({ title: 'Could not save bot' }),
    ),
  );
});
