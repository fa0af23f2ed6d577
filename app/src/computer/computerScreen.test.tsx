/*
 * Tests the computer screen with the app's router and a local server that is started anew for each
 * test. The web view is replaced by a plain element: scripts injected into it run against a shared
 * fake window, and tests speak for the page by calling the element's handlers. The server's own
 * record of the computer is used both to prepare a state and to check what the app has changed.
 * The keyboard bar is also tested alone, and the update polling from the home route.
 */
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { COMPUTER_KEYBOARD_READY_MESSAGE, type KeyboardCommand } from '@wemblix/client/computer';
import { router, Stack } from 'expo-router';
import { renderRouter } from 'expo-router/testing-library';
import { Text, TextInput } from 'react-native';
import { type IKeyboardState, useKeyboardState } from 'react-native-keyboard-controller';

import { DEMO_LOGIN, type LocalServer } from '../../../localServer/src';
import { presentAlert } from '../platform/alertDialog';
import { changePassword } from '../server/passwordChange';
import { queryClient } from '../server/queryCache';
import { signedInServer } from '../server/testing/realServer';
import { Computer } from './computerScreen';
import { ComputerKeyboardBar } from './keyboardBar';
import { ComputerUpdateProgress } from './updateProgress';

jest.mock('../platform/pushNotifications', () => require('../platform/pushNotifications.web'));
jest.mock('../platform/alertDialog', () => ({ presentAlert: jest.fn() }));

/** The `window` that injected scripts run in. */
const mockWindow: {
  ReactNativeWebView: { postMessage: (text: string) => void };
  /**
   * Absent until a test sets it, so commands injected earlier have no receiver.
   */
  wembletComputerKeyboard?: { run: (command: KeyboardCommand) => void };
} = { ReactNativeWebView: { postMessage: jest.fn() } };
// Jest hoists this call above the imports, so the factory requires React itself and may refer to
// outer variables only if their names begin with "mock".
jest.mock('react-native-webview', () => {
  const { createElement, useImperativeHandle } = require('react');
  return {
    WebView({ ref, ...props }: { ref: unknown }) {
      useImperativeHandle(ref, () => ({
        // Passes the fake window as the parameter "window", so the script reads and writes the
        // object that the tests control.
        injectJavaScript: (script: string) => new Function('window', script)(mockWindow),
      }));
      return createElement('WebView', { ...props, testID: 'page' });
    },
  };
});

const Layout = () => (
  <>
    <Stack />
    <ComputerUpdateProgress />
  </>
);
const routes = { _layout: Layout, index: () => <Text>Home</Text>, computer: Computer };

let server: LocalServer;
beforeEach(async () => {
  server = await signedInServer();
  await renderRouter(routes, { initialUrl: '/' });
  // Has to follow renderRouter, which may turn on fake timers; requests to the local server need
  // real time.
  jest.useRealTimers();
});
afterEach(async () => {
  // Each test has its own server, so cached answers of the previous one must not be shown.
  queryClient.clear();
  await server.stop();
});

/**
 * A function, since the server is replaced before each test.
 */
const computer = () => server.world.computers.of(server.world.bots.get('bot-otto')!);
const press = async (name: string) => fireEvent.press(await screen.findByRole('button', { name }));
const page = () => screen.getByTestId('page', { includeHiddenElements: true });
const open = () =>
  act(() => router.push({ pathname: '/computer', params: { botId: 'bot-otto', name: 'Otto' } }));

test('sends keyboard input to the page in order, once it is ready', async () => {
  computer().state = 'running';
  await open();
  await screen.findByText('Team Computer');
  await press('Take control');
  const field = await screen.findByLabelText('Computer keyboard');
  await fireEvent.changeText(field, 'ni');
  // An input method replaces the Latin letters with a character. The bar has to turn this into a
  // difference: two backspaces for "ni", then the new text.
  await fireEvent.changeText(field, '你');
  await press('Control');
  // Only "c" is new compared with the previous text, so Control applies to it alone.
  await fireEvent.changeText(field, '你c');
  await press('Escape');

  const typed: KeyboardCommand[] = [];
  const { ReactNativeWebView } = mockWindow;
  const { onMessage, source } = page().props;
  // Connects messages from injected scripts to the view, with the address of the loaded page as
  // their origin.
  ReactNativeWebView.postMessage = (data) => onMessage({ nativeEvent: { url: source.uri, data } });
  // From an earlier page: the keys would be lost if they were sent now.
  await act(() => ReactNativeWebView.postMessage(`${COMPUTER_KEYBOARD_READY_MESSAGE}:0`));
  // Only from here on can commands be received. Five of them arriving shows that none was sent
  // after the outdated message above.
  mockWindow.wembletComputerKeyboard = { run: (command) => typed.push(command) };
  await waitFor(() => expect(typed).toHaveLength(5));
  expect(typed).toEqual([
    { type: 'text', text: 'ni' },
    { type: 'backspace', count: 2 },
    { type: 'text', text: '你' },
    { type: 'char', text: 'c', control: true },
    { type: 'key', name: 'Escape' },
  ]);

  // The screen below the full window has the same button.
  await fireEvent.press(screen.getAllByRole('button', { name: 'Release' }).at(-1)!);
  await screen.findByRole('button', { name: 'Take control' });
  // Checks the server too, since the button alone wouldn't prove that control was given back
  // there.
  expect(computer().controlledFor).toBeNull();
});

test('a second tap on "Release" doesn’t take control again', async () => {
  Object.assign(computer(), { state: 'running', controlledFor: 'bot-otto' });
  await open();
  const now = jest.spyOn(performance, 'now').mockReturnValue(1000);
  await press('Release');
  const takeControl = await screen.findByRole('button', { name: 'Take control' });
  await fireEvent.press(takeControl);
  // Still enabled, so the tap at the same mocked time as "Release" was ignored. The one a second
  // later disables the button.
  expect(takeControl).toBeEnabled();
  now.mockReturnValue(2000);
  await fireEvent.press(takeControl);
  expect(takeControl).toBeDisabled();
  now.mockRestore();
});

test('a tap on the desktop ends typing only after the keyboard was hidden', async () => {
  const focus = jest.mocked(TextInput.prototype.focus);
  const bar = () => <ComputerKeyboardBar active onCommand={() => {}} />;
  await render(bar());
  const show = (isVisible: boolean) => {
    const state = { isVisible } as IKeyboardState;
    // Supports calls with and without a selector. The bar reads the new state only when it renders
    // again, hence the rerender.
    jest.mocked(useKeyboardState).mockImplementation((select) => select?.(state) ?? state);
    return screen.rerender(bar());
  };
  const tapDesktop = async () => {
    focus.mockClear();
    await fireEvent(screen.getByLabelText('Computer keyboard'), 'blur');
    // One call means that the bar took the focus back and typing goes on; none means that typing
    // has ended.
    return focus.mock.calls.length;
  };
  expect(await tapDesktop()).toBe(0);
  await press('Show keyboard');
  // With a hardware keyboard, none appears.
  expect(await tapDesktop()).toBe(1);
  await show(true);
  expect(await tapDesktop()).toBe(1);
  await show(false);
  expect(await tapDesktop()).toBe(0);
});

test('reports a page that fails to load or to connect, and reloads it', async () => {
  computer().state = 'running';
  await open();
  await waitFor(page);
  await act(() => page().props.onHttpError());
  await screen.findByText(/^Could not load the desktop/);
  await press('Retry screen');
  const sendMessage = (wembletScreen: string) => {
    const { onMessage, source } = page().props;
    const data = JSON.stringify({ wembletScreen });
    return act(() => onMessage({ nativeEvent: { url: source.uri, data } }));
  };
  await waitFor(page);
  await sendMessage('failed');
  await screen.findByText('Could not connect to the computer screen');

  // The system may terminate the page to free memory, but a heavy one is not reloaded forever.
  await press('Retry screen');
  const terminate = async () => {
    await waitFor(page);
    await sendMessage('connected');
    // Kept so that the caller can tell the reloaded page from the terminated one.
    const terminated = page();
    await act(() => terminated.props.onRenderProcessGone());
    return terminated;
  };
  const first = await terminate();
  await waitFor(() => expect(page()).not.toBe(first), { timeout: 5000 });
  // The first termination led to a new page, but the second must end with a message.
  await terminate();
  await screen.findByText('The screen connection closed.');
});

test.each([
  ['another bot has started to use the computer', { busyBotName: 'Mira' }, 0],
  ['the app has started the computer', { state: 'booting' }, 1],
  ['nobody uses the computer', {}, 1],
])('a confirmed reset when %s', async (_, change, expected) => {
  // Counts the requests that reached the server; the last column of the table is the expected
  // number.
  const resets = () => server.requests.filter(({ path }) => path === 'computer/reset').length;
  computer().state = 'running';
  await open();
  await press('More computer actions');
  // Changes the computer while the alert is open, so the confirmation rests on an outdated state.
  // The returned index picks the last button.
  jest.mocked(presentAlert).mockImplementationOnce(async ({ buttons }) => {
    Object.assign(computer(), change);
    return buttons.length - 1;
  });
  await fireEvent.press(await screen.findByText('Reset computer'));
  // Zero requests would also be true before the app has reacted, so the refusal has to be visible
  // first.
  if (!expected) await screen.findByText('Mira is using it');
  await waitFor(() => expect(resets()).toBe(expected));
});

test('a refused clean-up is reported until the next one begins', async () => {
  computer().diskFullPercent = 95;
  // Fails only the next request, so the second clean-up gets through.
  server.failNext('threads/send', {
    status: 400,
    body: JSON.stringify({ json: { message: 'Mira is on leave' } }),
  });
  await open();
  await press('Clean up');
  await screen.findByText('Mira is on leave');
  await press('Clean up');
  await waitFor(() => expect(screen.queryByText('Computer is 95% full')).toBeNull());
  expect(screen.queryByText('Mira is on leave')).toBeNull();
});

test('restarts polling for updates with a new session token', async () => {
  const requests = () => server.requests.filter(({ path }) => path === 'computer/updates').length;
  // No computer screen is open here: the progress component in the layout does the polling.
  await waitFor(() => expect(requests()).toBe(1));
  await act(() => changePassword(DEMO_LOGIN.password, 'another-password'));
  await waitFor(() => expect(requests()).toBe(2));
});
