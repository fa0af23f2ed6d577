/*
 * Runs the integrations screen against a local server and checks how it copes with answers that
 * come late or fail, and with data that changes meanwhile. A test holds back or fails the answer
 * to one path, waits until the request shows up in `server.requests` and then acts in between.
 * Each test gets a new server, and the query cache is emptied afterwards, so no answers carry
 * over.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { Stack } from 'expo-router';
import { renderRouter } from 'expo-router/testing-library';
import { DeviceEventEmitter } from 'react-native';

import type { LocalServer } from '../../../localServer/src';
import { queryClient } from '../server/queryCache';
import { signedInServer } from '../server/testing/realServer';
import { Integrations } from './integrationsScreen';

let server: LocalServer;
beforeEach(async () => {
  server = await signedInServer();
});
afterEach(async () => {
  queryClient.clear();
  await server.stop();
});

async function open() {
  await renderRouter({ _layout: () => <Stack />, index: Integrations }, { initialUrl: '/' });
  // The local server's answers and the pauses below take real time, which fake timers would hold
  // back.
  jest.useRealTimers();
}
/**
 * Takes the last of several buttons with the same name unless `place` is given; 0 is the first.
 */
const press = async (name: string, place = -1) =>
  fireEvent.press((await screen.findAllByRole('button', { name })).at(place)!);
/**
 * Looks through the whole log, so an earlier request to the same path satisfies it as well.
 */
const isRequested = (path: string) =>
  waitFor(() => expect(server.requests.map((request) => request.path)).toContain(path));

test('a late response to "Uninstall" closes only the page of that app', async () => {
  const { world, address } = server;
  const holidays = world.connections.apps.find(({ noAuth }) => noAuth)!;
  const { connectorId, slug: provider, name: displayName } = holidays;
  // This app needs no sign-in, so `begin` is enough to give the list a second "Added" button.
  world.connections.begin({ connectorId, provider, displayName }, address);
  await open();
  await press('Added', 0);
  // Keeps the removal pending while the test leaves the page and opens the other app.
  const answer = server.holdAnswers('connections/revoke');
  await press('Uninstall');
  await isRequested('connections/revoke');
  await press('Back');
  await press('Added', 1);
  const reload = server.holdAnswers('connections/list');
  answer();
  // The reload of the list shows that the client has got the answer to the removal. It is held
  // too, so the order of the two is certain.
  await waitFor(() => expect(server.requests.at(-1)?.path).toBe('connections/list'));
  reload();
  // That a page stays open can't be awaited. The pause gives a wrong close the time to happen
  // before the check.
  await act(() => new Promise((resolve) => setTimeout(resolve, 300)));
  screen.getByLabelText('Add another Public holidays');
});

test('"Uninstall" leaves the page open if another device has connected an account meanwhile', async () => {
  const { connections } = server.world;
  const [calendar] = connections.list();
  await open();
  await press('Added', 0);
  const answer = server.holdAnswers('connections/revoke');
  await press('Uninstall');
  await isRequested('connections/revoke');
  // Written straight into the server's data, so the screen doesn't learn of the account until it
  // reloads. Its status is set by hand because nobody completes this sign-in.
  const { connectionId } = connections.begin({ ...calendar!, displayName: 'Work' }, server.address);
  Object.assign(connections.find(connectionId), { status: 'connected' });
  answer();
  await screen.findByRole('button', { name: 'Remove Work' });
  // No account is added this time, so the page closes and the list with "Add custom" is back.
  await press('Uninstall');
  await screen.findByRole('button', { name: 'Add custom' });
});

test('an app keeps its tools if they can’t be refetched', async () => {
  await open();
  const openTools = async (expected: string) => {
    await press('Added', 0);
    await screen.findByText(expected);
    await press('Back');
  };
  // The first load fails with no earlier tools to show; the second one succeeds, so the third has
  // something to keep.
  server.failNext('connections/tools', { status: 400 });
  await openTools('No tools available.');
  await openTools('3 tools');
  server.failNext('connections/tools', { status: 400 });
  // Emptied because the two earlier requests would satisfy `isRequested` at once.
  server.requests.length = 0;
  await press('Added', 0);
  await isRequested('connections/tools');
  await act(() => new Promise((resolve) => setTimeout(resolve, 100)));
  screen.getByText('3 tools');
});

test('a source that is being added can’t be left behind', async () => {
  await open();
  await press('Add custom');
  await fireEvent.press(await screen.findByRole('menuitem', { name: 'MCP server' }));
  // The endpoint is still empty, so this ends in an error and shows that the form can be sent
  // again afterwards.
  await press('Verify and add');
  await screen.findByText('Use an http or https URL');
  const endpoint = 'https://tools.example/mcp';
  await fireEvent.changeText(await screen.findByLabelText('https://mcp.example.com/mcp'), endpoint);
  const release = server.hold('capabilities/install');
  await press('Verify and add');
  await isRequested('capabilities/install');
  expect(screen.getByRole('button', { name: 'Back' })).toBeDisabled();
  expect(screen.getByRole('button', { name: 'Cancel' })).toBeDisabled();
  // React Native reports the system's back button through this event, so the form's handler runs
  // without a device.
  await act(() => DeviceEventEmitter.emit('hardwareBackPress'));
  screen.getByDisplayValue(endpoint);
  release();
  await waitFor(() => expect(screen.queryByDisplayValue(endpoint)).toBeNull());
  await screen.findByText('Custom connector');
});

test('reports a failed sign-in to a server that was found by searching', async () => {
  const [ledger] = server.world.botContext.servers;
  // This status makes the row offer "Connect OAuth".
  ledger!.oauthStatus = 'reconnect';
  await open();
  await fireEvent.changeText(await screen.findByLabelText('Search apps'), ledger!.name);
  // The installed section is hidden during a search, so the alert has to come from the block next
  // to the results.
  server.failNext('mcp/oauth/begin', { status: 400 });
  await press('Connect OAuth');
  await screen.findByRole('alert');
});
