/*
 * Runs the vault and wallet screens in a real router against a local server, whose requests and
 * answers can be made to fail or wait. Before each test, a signed-in user opens the vault and its
 * list has loaded. Alerts, the clipboard and screen capture are mocked, and their calls serve as
 * evidence. The tests mainly check that a secret appears only where and while it should, and that
 * lost, late or failed responses neither duplicate an item nor affect another one.
 */
import { act, fireEvent, screen, waitFor, within } from '@testing-library/react-native';
import { setStringAsync } from 'expo-clipboard';
import { router, Stack } from 'expo-router';
import { renderRouter } from 'expo-router/testing-library';
import { allowScreenCaptureAsync, preventScreenCaptureAsync } from 'expo-screen-capture';
import { AppState, type AppStateStatus, Text } from 'react-native';

import { DEMO_LOGIN, type LocalServer } from '../../../localServer/src';
import { reportMobileError } from '../monitoring/errorReports';
import { presentAlert } from '../platform/alertDialog';
import { rpc } from '../server/procedureCall';
import { queryClient } from '../server/queryCache';
import { deviceTraces } from '../server/testing/deviceTraces';
import { signedInServer } from '../server/testing/realServer';
import { VaultScreen } from './vaultScreen';
import { WalletSettings } from './walletScreen';

jest.mock('../platform/pushNotifications', () => require('../platform/pushNotifications.web'));
// Only the reporting function is replaced. Its calls are later searched for secrets.
jest.mock('../monitoring/errorReports', () => ({
  ...jest.requireActual('../monitoring/errorReports'),
  reportMobileError: jest.fn(),
}));
jest.mock('expo-clipboard', () => ({ setStringAsync: jest.fn(async () => true) }));
jest.mock('expo-screen-capture', () => ({
  preventScreenCaptureAsync: jest.fn(async () => {}),
  allowScreenCaptureAsync: jest.fn(async () => {}),
}));
/** Selects "Copy Password" in every action sheet that offers it. */
jest.mock('../platform/alertDialog', () => ({
  presentAlert: jest.fn(async ({ buttons }: { buttons: { text: string }[] }) =>
    buttons.findIndex(({ text }) => text === 'Copy Password'),
  ),
}));

/**
 * `index` gives the tests a screen below the vault to return to.
 */
const routes = {
  _layout: () => <Stack />,
  index: () => <Text>Home</Text>,
  vault: VaultScreen,
  wallet: WalletSettings,
};
const SECRET = 'pumpkin-4711';

let server: LocalServer;
beforeEach(async () => {
  jest.clearAllMocks();
  server = await signedInServer();
  await renderRouter(routes, { initialUrl: '/' });
  // Has to come after `renderRouter`, which switches to fake timers. Requests to the local server
  // take real time.
  jest.useRealTimers();
  await act(() => router.push('/vault'));
  await screen.findByText('The farm’s shop');
});
afterEach(async () => {
  // The cache is shared by all tests, so items of one test would otherwise show up in the next.
  queryClient.clear();
  await server.stop();
});

const button = (name: string | RegExp) => screen.findByRole('button', { name });
const press = async (name: string) => fireEvent.press(await button(name));
const type = async (label: string, text: string) =>
  fireEvent.changeText(await screen.findByLabelText(label), text);
/**
 * A sheet with secrets waits for its fields to be cleared, for up to 500 ms, and then for a frame.
 * So this allows more than the library's default of one second.
 */
const isClosed = (label: string) =>
  waitFor(() => expect(screen.queryByLabelText(label)).toBeNull(), { timeout: 3000 });

/**
 * The kind is the text of an entry in the menu that "New item" opens.
 */
async function startNew(kind: string) {
  await fireEvent.press(await screen.findByText('New item'));
  await fireEvent.press(await screen.findByRole('menuitem', { name: kind }));
}

test('leaves secrets only on the clipboard', async () => {
  const lines: unknown[][] = [];
  // Console output is collected instead of printed, and searched for secrets at the end.
  const silenced = (['debug', 'log', 'info', 'warn', 'error'] as const).map((level) =>
    jest.spyOn(console, level).mockImplementation((...line) => void lines.push(line)),
  );

  await startNew('Login');
  await type('Site', 'https://shop.example');
  await type('Username', 'ada');
  await type('Password', SECRET);
  // An error message from the server that repeats the password. The screen may show it only with
  // the password redacted.
  const message = `The password ${SECRET} is too weak`;
  server.failNext('vault/put', { status: 400, body: JSON.stringify({ json: { message } }) });
  await press('Save');
  await screen.findByText('The password [redacted] is too weak');
  // Saving isn't possible again until the password has been typed anew, as the test does after
  // each failure.
  expect(await button('Save')).toBeDisabled();
  await type('Password', SECRET);
  server.failNext('vault/put', 'cutBefore');
  await press('Save');
  await screen.findByText('Could not reach the server');
  await type('Password', SECRET);
  await press('Save');
  await isClosed('Site');

  await fireEvent.press(await screen.findByText('shop.example'));
  await fireEvent.press(await screen.findByText('••••••••'));
  // The wrong password comes first, so that the test also covers what a failed confirmation leaves
  // behind.
  for (const password of ['wrong-4711', DEMO_LOGIN.password]) {
    await type('Password', password);
    expect(screen.getByLabelText('Password')).toHaveProp('secureTextEntry', true);
    await press('Continue');
  }
  await screen.findByText(SECRET);
  await press('Copy');
  await waitFor(() => expect(setStringAsync).toHaveBeenCalledWith(SECRET, { isSensitive: true }));
  // The item's sheet behind the dialog has a "Done" button as well. The last one found is the
  // dialog's.
  await fireEvent.press((await screen.findAllByRole('button', { name: 'Done' })).at(-1)!);
  // The identity was confirmed a moment ago, so editing shows the secret without asking for the
  // password again.
  await press('Edit');
  await screen.findByDisplayValue(SECRET);
  await press('Cancel');
  await isClosed('When to use');

  for (const level of silenced) level.mockRestore();
  // Saving, confirming and signing in have to send a secret. In any other request, it would be a
  // leak.
  const requests = server.requests.filter(
    ({ path }) => !/^(vault\/put|confirm-identity|sign-in\/email)$/.test(path),
  );
  // Everything that could have kept a secret, by name. The clipboard is missing on purpose, since
  // copying is what the user asked for.
  const places = {
    lines,
    reports: jest.mocked(reportMobileError).mock.calls.map(([error]) => String(error)),
    requests,
    screen: screen.toJSON(),
    alerts: jest.mocked(presentAlert).mock.calls,
    ...deviceTraces(),
  };
  // The place is part of the compared value, so a failure tells where a secret was found without
  // printing the content.
  for (const [place, content] of Object.entries(places))
    for (const secret of [SECRET, 'wrong-4711', DEMO_LOGIN.password])
      expect([place, JSON.stringify(content).includes(secret)]).toEqual([place, false]);
});

test('creates one item if the response is lost, but a second one if the list cannot be checked', async () => {
  const fill = async () => {
    await startNew('API key');
    await type('Site', 'https://api.example');
    await type('Value', SECRET);
    // The item is stored, but its response is lost. This applies to both calls of `fill`.
    server.failNext('vault/put', 'cutAfter');
  };
  const values = () =>
    [...server.world.settings.account.vault.items.values()]
      .filter(({ metadata }) => metadata.origin === 'https://api.example')
      .map(({ value }) => value);
  await fill();
  await press('Save');
  await isClosed('Site');
  await screen.findByText('api.example');
  expect(values()).toEqual([SECRET]);

  await fill();
  // The list is also read before the item is created. Holding `vault/put` makes sure that the
  // failure set below hits only the check that follows the lost response.
  const release = server.hold('vault/put');
  await press('Save');
  await waitFor(() => expect(server.requests.at(-1)?.path).toBe('vault/put'));
  server.failNext('vault/list', { status: 503 });
  release();
  await screen.findByRole('alert');
  await type('Value', 'another');
  await press('Save');
  await isClosed('Site');
  // The second `SECRET` was stored although the screen showed an error, since the app couldn't
  // find out. The next save then added an item of its own and replaced neither of the others.
  expect(values()).toEqual([SECRET, SECRET, 'another']);
});

test('shows neither a secret nor an error after the confirmation is canceled or the screen is closed', async () => {
  await fireEvent.press(await screen.findByText('The farm’s shop'));
  await fireEvent.press(await screen.findByText('••••••••'));
  await press('Cancel');
  // Canceling has to end the pending state, too: the button is enabled again.
  await waitFor(async () => expect(await button('Edit')).toBeEnabled());
  expect(screen.queryByRole('alert')).toBeNull();

  server.failNext('vault/reveal', { status: 503 });
  await fireEvent.press(await screen.findByText('••••••••'));
  expect(await screen.findByRole('alert')).toHaveTextContent('Could not reach the server');
  await press('Done');
  await fireEvent.press(await screen.findByText('Website'));
  // Limits the search to the open sheet. The error of the previous item must not appear in this
  // one.
  const [sheet] = screen.container.queryAll(({ type }) => (type as string) === 'Modal');
  within(sheet!).getByText('To publish the menu');
  expect(within(sheet!).queryByRole('alert')).toBeNull();
  await press('Done');
  await fireEvent.press(await screen.findByText('The farm’s shop'));

  // Makes the identity count as just confirmed, so the secret is requested without a password
  // prompt in between.
  server.accounts.demo.confirmedAt = Date.now();
  // Keeps the answer back until the user has left the screen.
  const answer = server.holdAnswers('vault/reveal');
  await fireEvent.press(await screen.findByText('••••••••'));
  await act(() => router.back());
  answer();
  await screen.findByText('Home');
  expect(screen.queryByText('pumpkin-soup')).toBeNull();
});

test.each(['Show', 'Edit', 'Remove'])(
  'a late response to "%s" neither shows the secret of a closed item nor closes another one',
  async (action) => {
    server.accounts.demo.confirmedAt = Date.now();
    // The index of the pressed button: 1 confirms the removal. The other actions ask nothing.
    if (action === 'Remove') jest.mocked(presentAlert).mockResolvedValueOnce(1);
    const path = action === 'Remove' ? 'vault/remove' : 'vault/reveal';
    await fireEvent.press(await screen.findByText('The farm’s shop'));
    const answer = server.holdAnswers(path);
    if (action === 'Show') await fireEvent.press(await screen.findByText('••••••••'));
    else await press(action);
    // The item may be closed only after its request has reached the server. Otherwise there would
    // be no late response to test.
    await waitFor(() => expect(server.requests.map((request) => request.path)).toContain(path));
    await press('Done');
    await fireEvent.press(await screen.findByText('Website'));
    answer();
    // The other item is still open and usable: the late response has neither closed it nor left
    // its buttons disabled.
    await waitFor(async () => expect(await button('Edit')).toBeEnabled());
    screen.getByText('To publish the menu');
    expect(screen.queryByText('pumpkin-soup')).toBeNull();
  },
);

test('leaving the screen closes an item, even if the user returns before its secret arrives', async () => {
  server.accounts.demo.confirmedAt = Date.now();
  await fireEvent.press(await screen.findByText('The farm’s shop'));
  const answer = server.holdAnswers('vault/reveal');
  await fireEvent.press(await screen.findByText('••••••••'));
  // Pushing a route keeps the vault mounted below it, so the item has to close because the screen
  // loses focus, not because it unmounts.
  await act(() => router.push('/'));
  await act(() => router.back());
  answer();
  await fireEvent.press(await screen.findByText('Website'));
  await waitFor(async () => expect(await button('Edit')).toBeEnabled());
  expect(screen.queryByText('pumpkin-soup')).toBeNull();
});

test('blocks screenshots of a secret, and hides it in the background', async () => {
  // Changes the current state and also tells every registered listener, because code can read the
  // one or wait for the other. The listeners are taken from the calls of the mocked
  // `addEventListener`.
  const become = (state: AppStateStatus) =>
    act(() => {
      AppState.currentState = state;
      for (const [, tell] of jest.mocked(AppState.addEventListener).mock.calls) tell(state);
    });
  server.accounts.demo.confirmedAt = Date.now();
  await fireEvent.press(await screen.findByText('The farm’s shop'));
  let cover = () => {};
  // Blocking screenshots stays unfinished until `cover` is called. The secret must not be visible
  // before that.
  const covered = new Promise<void>((resolve) => {
    cover = resolve;
  });
  jest.mocked(preventScreenCaptureAsync).mockReturnValueOnce(covered);
  await fireEvent.press(await screen.findByText('••••••••'));
  await waitFor(() => expect(preventScreenCaptureAsync).toHaveBeenCalled());
  expect(screen.queryByText('pumpkin-soup')).toBeNull();
  cover();
  await screen.findByText('pumpkin-soup');
  // Screenshots remain blocked for as long as the secret is shown, and are allowed again only once
  // it is hidden.
  expect(allowScreenCaptureAsync).not.toHaveBeenCalled();
  await become('background');
  expect(screen.queryByText('pumpkin-soup')).toBeNull();
  expect(allowScreenCaptureAsync).toHaveBeenCalled();
  await become('active');

  // The user copies the new password from another app.
  await press('Edit');
  // Unlike a revealed secret, an edit has to survive a visit to another app. Only leaving the
  // screen ends it.
  await screen.findByDisplayValue('pumpkin-soup');
  await become('background');
  await become('active');
  await screen.findByDisplayValue('pumpkin-soup');
  await act(() => router.push('/'));
  await act(() => router.back());
  expect(screen.queryByDisplayValue('pumpkin-soup')).toBeNull();
});

test('the menu of a row edits its item, and removes it only after a confirmation', async () => {
  // Triggers an entry of the row's menu through its accessibility action, without opening the
  // menu.
  const perform = async (actionName: string) =>
    fireEvent(await button(/^The farm’s shop/), 'accessibilityAction', {
      nativeEvent: { actionName },
    });
  server.accounts.demo.confirmedAt = Date.now();
  // The answers to the two removals: 0 cancels the first, 1 confirms the second. Editing in
  // between shows that the item still exists, and takes none of the answers.
  jest.mocked(presentAlert).mockResolvedValueOnce(0).mockResolvedValueOnce(1);
  await perform('remove');
  await perform('edit');
  await screen.findByDisplayValue('pumpkin-soup');
  await press('Cancel');
  await isClosed('When to use');
  await perform('remove');
  await waitFor(() => expect(screen.queryByText('The farm’s shop')).toBeNull());
});

// The faults for the request that disconnects. An empty list sets none, so the first case runs
// without a failure.
test.each<[string, 'cutAfter'[]]>([
  ['', []],
  [', even if the response is lost', ['cutAfter']],
])('disconnects the wallet after a confirmation%s', async (_, faults) => {
  server.world.wallet.connect(server.address);
  server.answerLastPage('allow');
  await act(() => router.push('/wallet'));
  // The first confirmation is canceled, the second accepted.
  jest.mocked(presentAlert).mockResolvedValueOnce(0).mockResolvedValueOnce(1);
  await press('Disconnect');
  await waitFor(() => expect(presentAlert).toHaveBeenCalledTimes(1));
  // Asks the server itself, since the screen alone wouldn't prove that the wallet is still
  // connected.
  expect(await rpc('paymentWallet/status')).toMatchObject({ status: 'connected' });
  server.failNext('paymentWallet/disconnect', ...faults);
  await press('Disconnect');
  await screen.findByText('Connect Purse');
  expect(presentAlert).toHaveBeenCalledTimes(2);
});

test('shows the status of a wallet that the app does not know, and disconnects it', async () => {
  // A status outside the ones the app knows has to appear as it is, with the wallet still open to
  // being disconnected.
  const response = { status: 200, body: JSON.stringify({ json: { status: 'suspended' } }) };
  // The screen refetches it if the server of the previous test was unreachable.
  server.failNext('paymentWallet/status', response, response);
  await act(() => router.push('/wallet'));
  await screen.findByText('suspended');
  jest.mocked(presentAlert).mockResolvedValueOnce(1);
  await press('Disconnect');
  await screen.findByText('Connect Purse');
});
