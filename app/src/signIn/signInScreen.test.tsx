/*
 * Renders the sign-in and server screens in a router and lets them talk to a local server, which
 * records requests and can delay or fail its responses. Most tests begin with `open`, which saves
 * the address of a new server before rendering, then type and press as a user would. They compare
 * the visible screen with the recorded requests, often while a response is held back to fix the
 * order of events.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { router, Stack } from 'expo-router';
import { renderRouter } from 'expo-router/testing-library';
import { getItemAsync } from 'expo-secure-store';
import { Text } from 'react-native';

import { DEMO_LOGIN, type LocalServer, startLocalServer } from '../../../localServer/src';
import { writeStoredNow } from '../platform/secureStore';
import { saveApiBase } from '../session/changeServer';
import { currentApiBase, probeApiBase } from '../session/serverAddress';
import { clearSessionToken, loadSessionToken } from '../session/sessionToken';
import { ServerScreen } from './serverScreen';
import { SignIn } from './signInScreen';
import '../server/testing/realServer';

// expo-router's testing library mocks reanimated without the functions that mascots need.
jest.mock('../avatars/logoAvatar', () => ({ LogoAvatar: () => null }));

const routes = {
  _layout: () => <Stack />,
  index: () => <Text>Home</Text>,
  'sign-in': SignIn,
  server: ServerScreen,
};

const servers: LocalServer[] = [];
async function startServer(): Promise<LocalServer> {
  const server = await startLocalServer();
  servers.push(server);
  return server;
}
// `splice(0)` empties the list as it returns the servers, so the next test doesn't stop them
// again.
afterEach(() => Promise.all(servers.splice(0).map((server) => server.stop())));

async function start(url: string) {
  await renderRouter(routes, { initialUrl: url });
  // The router's testing library switches to fake timers, but the exchange with the local server
  // takes real time.
  jest.useRealTimers();
}
async function open(url: string): Promise<LocalServer> {
  const server = await startServer();
  await saveApiBase(server.address);
  await start(url);
  await screen.findByPlaceholderText('Email');
  return server;
}
/**
 * Unmounting discards the state of the components, so the form can only restore what was stored
 * outside them.
 */
async function restart() {
  await screen.unmount();
  await start('/sign-in');
}

/**
 * Waits for the field to appear, whereas `press` needs its button to be on the screen already.
 */
const type = async (label: string, text: string) =>
  fireEvent.changeText(await screen.findByPlaceholderText(label), text);
const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }));
/** Presses twice before the next render. */
const pressTwice = (name: string) =>
  act(async () => {
    await press(name);
    await press(name);
  });
const sent = (server: LocalServer, path: string) =>
  server.requests.filter((request) => request.path === path).map(({ body }) => JSON.parse(body));

test('a double press signs in once, and going back doesn’t lead to the form', async () => {
  const server = await open('/sign-in?mode=in');
  // The leading space must be missing from the request, as the form trims the address.
  await type('Email', ` ${DEMO_LOGIN.email}`);
  await type('Password', DEMO_LOGIN.password);
  // `submit` reads `busy` from the last render, so that check alone can't stop the second press.
  await pressTwice('Sign in');
  await screen.findByText('Home');
  expect(sent(server, 'sign-in/email')).toEqual([
    { email: DEMO_LOGIN.email, password: DEMO_LOGIN.password },
  ]);
  expect(router.canGoBack()).toBe(false);
});

test('sends the code with the address it was requested for, whatever is typed meanwhile', async () => {
  const server = await open('/sign-in?mode=in');
  const deliver = server.hold('email-otp/send-verification-otp');
  await type('Email', DEMO_LOGIN.email);
  // Without a password, the form requests a code instead of signing in.
  await press('Continue');
  // Typed while the request is pending; the code must still be sent with the first address.
  await type('Email', 'somebody@else.example');
  deliver();
  await screen.findByText('Check your email');
  const code = server.accounts.codes.get(DEMO_LOGIN.email) ?? '';
  // Typed with a space in the middle, which must not reach the server.
  await type('Code', `${code.slice(0, 3)} ${code.slice(3)}`);
  await screen.findByText('Home');
  expect(sent(server, 'sign-in/email-otp')).toEqual([{ email: DEMO_LOGIN.email, otp: code }]);
});

test('digits after a rejected code begin a new one', async () => {
  const server = await open('/sign-in?mode=in');
  await type('Email', DEMO_LOGIN.email);
  await press('Continue');
  await screen.findByText('Check your email');
  await type('Code', '000000');
  await screen.findByRole('alert');
  // The second digit is typed before the field receives the shortened text.
  await type('Code', '0000001');
  // The text still begins with the six rejected digits; without them, `12` remains.
  await type('Code', '00000012');
  expect(screen.getByPlaceholderText('Code')).toHaveProp('value', '12');
  // Once the field has been emptied, the same six digits count as a new entry and are sent again.
  await type('Code', '');
  await type('Code', '000000');
  await waitFor(() => expect(sent(server, 'sign-in/email-otp')).toHaveLength(2));
  await screen.findByRole('alert');

  const code = server.accounts.codes.get(DEMO_LOGIN.email) ?? '';
  const release = server.holdAnswers('sign-in/email-otp');
  await type('Code', '111111');
  // Corrected while the other one is checked.
  await type('Code', code);
  release();
  await screen.findByText('Home');
  const codes = sent(server, 'sign-in/email-otp').map(({ otp }) => otp);
  // The code typed during the check is sent after `111111`, without another key press.
  expect(codes).toEqual(['000000', '000000', '111111', code]);
});

test('selects a rejected password on focus, but not one that was typed since', async () => {
  await open('/sign-in?mode=in');
  await type('Email', DEMO_LOGIN.email);
  await type('Password', 'wrong password');
  const isSelected = (selected: boolean) =>
    expect(screen.getByPlaceholderText('Password')).toHaveProp('selectTextOnFocus', selected);
  isSelected(false);
  await press('Sign in');
  await screen.findByRole('alert');
  isSelected(true);
  // `change` leaves the error in place, but `half` differs from the password that was sent, so it
  // no longer counts as rejected.
  await type('Password', 'half');
  isSelected(false);
});

test('asks for the mailed code again if Android has ended the app meanwhile', async () => {
  const server = await open('/sign-in?mode=in');
  await type('Email', 'wrong@else.example');
  await press('Continue');
  await screen.findByText('Check your email');
  // Going back must also forget the stored address, or the restart would ask for the code of the
  // wrong one.
  await press('Back');
  await restart();
  await type('Email', DEMO_LOGIN.email);
  await press('Continue');
  await screen.findByText('Check your email');

  await restart();
  // No address is typed after this restart, so it must come from the stored record.
  await type('Code', server.accounts.codes.get(DEMO_LOGIN.email) ?? '');
  await screen.findByText('Home');
  // One request for each address; restoring the form sends none.
  expect(sent(server, 'email-otp/send-verification-otp')).toHaveLength(2);

  // Without a session, the form appears again. Its empty field shows that the record doesn't
  // outlast the sign-in.
  await clearSessionToken();
  await restart();
  expect(await screen.findByPlaceholderText('Email')).toHaveProp('value', '');
});

test('a signed-in user leaves only the form, also if the key store fails for a moment', async () => {
  await start('/server');
  writeStoredNow('wemblet.session_token', 'token');
  const read = jest.mocked(getItemAsync);
  // Kept so that reading can work again later in the test.
  const decrypt = read.getMockImplementation();
  read.mockRejectedValue(new Error('The key store is starting'));
  await act(async () => router.push('/sign-in?mode=in'));
  await screen.findByText('Sign in to Wemblix');
  read.mockImplementation(decrypt);
  // The form must close by itself once the token can be read, without any action of the user.
  await waitFor(() => expect(screen.queryByText('Sign in to Wemblix')).toBeNull());
  // The screen below the form is still there, so only the form was left.
  expect(screen.getByLabelText('Server')).toBeTruthy();
  await clearSessionToken();
});

test('ignores responses and errors of the previous server', async () => {
  const server = await open('/sign-in?mode=in');
  const release = server.hold('sign-in/email');
  await type('Email', DEMO_LOGIN.email);
  await type('Password', DEMO_LOGIN.password);
  await press('Sign in');
  const next = await startServer();
  // Changes the server while the sign-in at the old one is still pending.
  await act(() => saveApiBase(next.address));
  release();
  await screen.findByRole('button', { name: 'Sign in' });
  expect(screen.queryByRole('alert')).toBeNull();
  // The old server accepted the login, but its token must not be stored for the new server.
  expect(await loadSessionToken()).toBe('');
  expect(screen.getByPlaceholderText('Email').props.value).toBe(DEMO_LOGIN.email);
});

// The empty password in the second row makes the form request a code, so both kinds of request are
// covered.
test.each([
  ['an error', 'sign-in/email', 'wrong'],
  ['"Check your email"', 'email-otp/send-verification-otp', ''],
])('%s does not appear in another form', async (_, path, password) => {
  const server = await open('/sign-in?mode=in');
  const release = server.holdAnswers(path);
  await type('Email', DEMO_LOGIN.email);
  await type('Password', password);
  await press(password ? 'Sign in' : 'Continue');
  // Switching forms while the answer is held makes `isShown` false for the pending task.
  await press('Sign up');
  release();
  await screen.findByRole('button', { name: password ? 'Sign up' : 'Continue' });
  expect(screen.queryByRole('alert')).toBeNull();
  expect(screen.getByText('Sign up for Wemblix')).toBeTruthy();
});

test('asks once to confirm an address that looks mistyped', async () => {
  const server = await open('/sign-in');
  // A successful answer without a token, so the sign-up ends with a mail instead of a session.
  server.failNext('sign-up/email', { status: 200, body: '{"token":null}' });
  await type('Password', 'long enough');
  // Fails the validity check, which comes before the search for a typing error.
  await type('Email', 'bo');
  await press('Sign up');
  expect(screen.getByRole('alert')).toHaveTextContent('Enter a valid email');
  await type('Email', 'bo@gmial.com');
  // The first press with this address only shows the suggestion and remembers the address it was
  // offered for.
  await press('Sign up');
  expect(screen.queryByRole('alert')).toBeNull();
  expect(screen.getByText('Did you mean bo@gmail.com?')).toBeTruthy();
  expect(sent(server, 'sign-up/email')).toEqual([]);

  // The address is unchanged since the suggestion, so this press sends it as typed. The name `bo`
  // comes from the part before the @.
  await press('Sign up');
  // The server requires a verified address.
  await screen.findByText('Check your email');
  expect(sent(server, 'sign-up/email')).toEqual([
    { email: 'bo@gmial.com', password: 'long enough', name: 'bo' },
  ]);
  await press('Back to sign in');
  expect(screen.getByText('Sign in to Wemblix')).toBeTruthy();
});

test('retries loading the sign-in methods', async () => {
  const server = await startServer();
  server.failNext('capabilities', 'cutBefore');
  await saveApiBase(server.address);
  // Rendered without `open`, which would wait for an email field that can't appear while loading
  // fails.
  await renderRouter(routes, { initialUrl: '/sign-in' });
  jest.useRealTimers();
  await screen.findByText('Could not load sign-in options');
  await press('Retry');
  await screen.findByPlaceholderText('Email');
});

test('changes the server once the new one responds, unless the screen was closed meanwhile', async () => {
  const server = await open('/sign-in');
  const next = await startServer();
  const chooseNext = async () => {
    await fireEvent.press(screen.getByText('Custom server'));
    await fireEvent.changeText(screen.getByLabelText('Server'), next.address);
    await pressTwice('Save');
  };
  // Holds the probe, so that the sheet can be cancelled before the server has answered.
  const release = next.hold('health');
  await chooseNext();
  await press('Cancel');
  release();
  // The response to this second request follows the first one.
  await probeApiBase(next.address);
  // One probe from the double press and one from the direct call above.
  expect(sent(next, 'health')).toHaveLength(2);
  expect(currentApiBase()).toBe(server.address);

  await chooseNext();
  await screen.findByText(new URL(next.address).host);
  await screen.findByPlaceholderText('Email');
  // The second double press adds a single probe to the two before.
  expect(sent(next, 'health')).toHaveLength(3);
});
