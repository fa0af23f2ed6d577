/*
 * Tests the connection screen in a real router against a local server, with the native dialogs and
 * the browser replaced by mocks. The tests cover what must survive an interruption: a pending
 * sign-in, a copied code and typed form values. Each test starts its own signed-in server,
 * registers a request with openModelConnection and opens the route with the returned id. The
 * server's recorded requests and its world show what really reached it.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { ACCOUNT_SETTINGS } from '@wemblix/client/spaces';
import { type Href, router, Stack } from 'expo-router';
import { renderRouter } from 'expo-router/testing-library';
import { AppState, Text } from 'react-native';

import type { LocalServer } from '../../../localServer/src';
import { presentAlert } from '../platform/alertDialog';
import * as clipboard from '../platform/clipboard';
import { openExternalAddress } from '../platform/externalAddress';
import { readStoredNow } from '../platform/secureStore';
import { signedInServer } from '../server/testing/realServer';
import { ModelConnection } from './connectionScreen';
import { openModelConnection } from './pickerRequests';

jest.mock('../platform/pushNotifications', () => require('../platform/pushNotifications.web'));
jest.mock('../platform/alertDialog', () => ({ presentAlert: jest.fn() }));
jest.mock('../platform/externalAddress', () => ({ openExternalAddress: jest.fn() }));

let server: LocalServer;
beforeEach(async () => {
  server = await signedInServer();
});
afterEach(() => server.stop());

const open = (route: Href) => act(async () => router.push(route));
const goBack = () => act(async () => router.back());
const press = (name: string) => fireEvent.press(screen.getByText(name));
const address = () => screen.getByLabelText('OpenAI-compatible server URL');

const routes = {
  _layout: () => <Stack />,
  index: () => <Text>Home</Text>,
  models: () => <Text>Models</Text>,
  connection: ModelConnection,
};

test('continues a sign-in if Android has closed the app meanwhile', async () => {
  const RECORD = 'wemblet.return';
  // Stands for a fresh start of the app: it renders the router anew and registers a new request,
  // so only stored data links one call to the next.
  const openConnection = async (provider: string) => {
    await renderRouter(routes, { initialUrl: '/' });
    // The server answers in real time, so the waits below would not progress with fake timers.
    jest.useRealTimers();
    const request = { provider, credentialId: null, target: ACCOUNT_SETTINGS };
    await open(`/connection?requestId=${openModelConnection(request)}`);
  };
  await openConnection('anthropic');
  await fireEvent.press(await screen.findByRole('button', { name: /Sign in/ }));
  await screen.findByLabelText('Authorization code');
  // The sign-in must be stored before the app is closed, or there would be nothing to continue.
  await waitFor(() => expect(readStoredNow(RECORD)).toContain('loginId'));
  const foreground = AppState.currentState;
  // Unmounting in the background stands for the system closing the app, which must keep the
  // record. The state is restored afterwards, so the last unmount counts as the user leaving.
  AppState.currentState = 'background';
  await screen.unmount();
  AppState.currentState = foreground;

  // Opening another provider in between must neither continue this sign-in nor erase its record.
  await openConnection('openai-codex');
  await screen.findByRole('button', { name: /Sign in/ });
  await screen.unmount();
  await openConnection('anthropic');
  await fireEvent.changeText(await screen.findByLabelText('Authorization code'), 'code');
  await press('Submit');
  await screen.findByText('Saved.');
  // The page was opened once, by the first press. The continued sign-in went straight to the code
  // field.
  expect(openExternalAddress).toHaveBeenCalledTimes(1);
  await waitFor(() => expect(readStoredNow(RECORD)).toBe('{}'));

  // The user leaves the screen.
  await fireEvent.press(screen.getByRole('button', { name: /Sign in/ }));
  // Waits until the new sign-in is stored, so that leaving has something to cancel.
  await waitFor(() => expect(readStoredNow(RECORD)).toContain('loginId'));
  await screen.unmount();
  const { logins } = server.world.models;
  // Leaving in the foreground must clear both sides: the stored record and the login pending on
  // the server.
  await waitFor(() => expect([readStoredNow(RECORD), logins.size]).toEqual(['{}', 0]));
});

test('copies the code before the page that asks for it covers it', async () => {
  // Both mocks write to this one list, so its order shows which call came first.
  const steps: string[] = [];
  jest.spyOn(clipboard, 'copyText').mockImplementation(async (text) => void steps.push(text));
  jest.mocked(openExternalAddress).mockImplementation(async (page) => void steps.push(page));
  await renderRouter(routes, { initialUrl: '/' });
  jest.useRealTimers();
  const request = { provider: 'openai-codex', credentialId: null, target: ACCOUNT_SETTINGS };
  await open(`/connection?requestId=${openModelConnection(request)}`);
  await fireEvent.press(await screen.findByRole('button', { name: /Sign in/ }));
  // Compares the whole list, so a missing copy, a second page or the reverse order fails.
  await waitFor(() => expect(steps).toEqual(['WMBL-7421', expect.stringMatching(/device$/)]));
});

test('keeps a typed URL and key while another screen is open, and after a failed save', async () => {
  const provider = 'openai-compatible';
  const saved = { provider, baseUrl: 'http://old', modelId: 'a', apiKey: 'old-key' };
  const { id: credentialId } = server.world.models.connect(saved);
  await renderRouter(routes, { initialUrl: '/' });
  jest.useRealTimers();
  await open('/models');
  const requestId = openModelConnection({ provider, credentialId, target: ACCOUNT_SETTINGS });
  await open(`/connection?requestId=${requestId}`);
  // Typing starts only once the saved connection has filled the form. The saved address has no
  // path, and the field shows it with /v1 added.
  await waitFor(() => expect(address()).toHaveProp('value', 'http://old/v1'));
  // These two presses reveal the fields used below: the first empties the model choice, the second
  // opens the disclosure around the key.
  await press('Other model…');
  await press('API key');
  await fireEvent.changeText(address(), 'http://new');
  await fireEvent.changeText(screen.getByLabelText('Model id'), 'b');
  await fireEvent.changeText(screen.getByPlaceholderText('Paste a replacement key'), 'new-key');

  const loads = () => server.requests.filter(({ path }) => path === 'models/credentials').length;
  // Counted before leaving, so a higher number after the return proves that the connections were
  // loaded again. The typed values must outlast that load.
  const before = loads();
  await open('/models');
  await goBack();
  await waitFor(() => expect(loads()).toBeGreaterThan(before));
  // The position of the button that the mocked alert reports as pressed when the user goes back
  // with unsaved changes.
  const SAVE = 2;
  jest.mocked(presentAlert).mockResolvedValue(SAVE);
  // Contains the typed key on purpose, to check that the screen replaces it before showing the
  // message.
  const message = 'The provider refused the key new-key.';
  server.failNext('models/connect', { status: 400, body: JSON.stringify({ json: { message } }) });
  await goBack();
  await screen.findByText('The provider refused the key [redacted].');
  await fireEvent.changeText(screen.getByPlaceholderText('Paste a replacement key'), 'newer-key');
  // Editing the key must remove the error about the previous one.
  expect(screen.queryByText(/refused/)).toBeNull();
  await goBack();
  await screen.findByText('Models');
  // The refused attempt was recorded too, so the last request is the one that succeeded. It must
  // carry the URL typed before the other screen was opened and the key typed after the failure.
  const sent = server.requests.filter(({ path }) => path === 'models/connect').at(-1);
  const expected = { credentialId, baseUrl: 'http://new', apiKey: 'newer-key' };
  expect(JSON.parse(sent!.body)).toMatchObject({ json: expected });
});
