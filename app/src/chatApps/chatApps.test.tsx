/*
 * Renders the messaging and conversation screens in a router against a local server, and checks
 * both what is shown and what the server holds afterwards. A signed-in server is started before
 * the router opens the home route, and each test then navigates from there. Going home and back
 * makes a screen read again, which is how the tests bring in late or changed answers. Alerts are
 * answered with their last button unless a test overrides that.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { router, Stack } from 'expo-router';
import { renderRouter } from 'expo-router/testing-library';
import { Text } from 'react-native';

import type { LocalServer } from '../../../localServer/src';
import { presentAlert } from '../platform/alertDialog';
import { queryClient } from '../server/queryCache';
import { deviceTraces } from '../server/testing/deviceTraces';
import { signedInServer } from '../server/testing/realServer';
import { MessagingSettings } from './chatAppsScreen';
import { TeamConversationSettings } from './teamConversationScreen';

// Jest hoists these mocks above the imports, so the factory has to load its module with require.
jest.mock('../platform/pushNotifications', () => require('../platform/pushNotifications.web'));
/** Presses the last button of every alert. */
jest.mock('../platform/alertDialog', () => ({
  presentAlert: jest.fn(async ({ buttons }) => buttons.length - 1),
}));

/**
 * The keys are paths: "team-conversation" must match the pathname that the conversation rows
 * navigate to.
 */
const routes = {
  _layout: () => <Stack />,
  index: () => <Text>Home</Text>,
  messaging: MessagingSettings,
  'team-conversation': TeamConversationSettings,
};

let server: LocalServer;
beforeEach(async () => {
  server = await signedInServer();
  await renderRouter(routes, { initialUrl: '/' });
  // The tests wait for real requests and timeouts, which would never finish if the timers were
  // still fake.
  jest.useRealTimers();
});
afterEach(async () => {
  jest.restoreAllMocks();
  // The query cache lives outside the rendered tree, so without this a test would start with the
  // data of the previous one.
  queryClient.clear();
  await server.stop();
});

/**
 * Waits for an enabled button. Since the buttons are disabled while a change is running,
 * consecutive presses wait for each other.
 */
const press = async (name: string) =>
  fireEvent.press(await screen.findByRole('button', { name, disabled: false }));
const choose = async (row: string, choice: string) => {
  await press(row);
  await fireEvent.press(await screen.findByRole('menuitemradio', { name: choice }));
};
/**
 * The timeout must exceed the 1.5 seconds for which the code in the expiry test is valid.
 */
const isGone = (text: string | RegExp) =>
  waitFor(() => expect(screen.queryByText(text)).toBeNull(), { timeout: 3000 });

/**
 * Choir is a group on the test server, so its name appears only after the lists have loaded.
 */
async function openMessaging() {
  await act(() => router.push('/messaging'));
  await screen.findByText('Choir');
}
const CODE_TEXT = /^Send \d+ to @wemblix_bot from Telegram/;

test('a link code is only shown on the screen, and only until it is used', async () => {
  const lines: unknown[][] = [];
  for (const level of ['debug', 'log', 'info', 'warn', 'error'] as const)
    jest.spyOn(console, level).mockImplementation((...line) => void lines.push(line));
  await openMessaging();
  await choose('Connect a chat app', 'Telegram');
  const shown = await screen.findByText(CODE_TEXT);
  const [code] = /\d{6}/.exec(shown.props.children)!;

  // The server links the app while the screen still shows the code. After the next action, the
  // code must disappear and the new app must be listed.
  server.world.messaging.receive(`Telegram ${code}`);
  await press('Leave, Choir');
  await isGone(CODE_TEXT);
  await screen.findAllByText('Telegram');
  const traces = { lines, requests: server.requests, ...deviceTraces() };
  // Comparing pairs makes a failure name the place where the code was found.
  for (const [place, content] of Object.entries(traces))
    expect([place, JSON.stringify(content).includes(code)]).toEqual([place, false]);
});

test('hides a link code when it expires, or when another bot is selected', async () => {
  const expiresAt = new Date(Date.now() + 1500).toISOString();
  // The clock of the device is one hour ahead.
  const now = Date.now;
  // Compared with this clock, the code would have expired almost an hour ago and would be hidden
  // at once. The mock calls the saved function, since calling Date.now here would recurse.
  jest.spyOn(Date, 'now').mockImplementation(() => now() + 3_600_000);
  const code = '123456';
  // Applies to the first code only, so the one requested after the expiry has its own lifetime.
  jest.spyOn(server.world.messaging, 'startLink').mockReturnValueOnce({ code, expiresAt });
  await openMessaging();
  await choose('Connect a chat app', 'Telegram');
  await screen.findByText(CODE_TEXT);
  // Half a second is well within the 1.5 seconds, so the code must still be there.
  await act(() => new Promise((resolve) => setTimeout(resolve, 500)));
  screen.getByText(CODE_TEXT);
  await isGone(CODE_TEXT);

  await choose('Connect a chat app', 'Telegram');
  await screen.findByText(CODE_TEXT);
  await choose('Bot', 'Otto');
  expect(screen.queryByText(CODE_TEXT)).toBeNull();
});

test('a stale response does not show an unlinked app again', async () => {
  await openMessaging();
  await act(() => router.push('/'));
  // Holds the answer to the read that starts on return, so that it arrives after the app has been
  // unlinked.
  const release = server.holdAnswers('messaging/status');
  await act(() => router.back());
  // The unlink takes effect on the server although its call fails, so the app can't rely on a
  // successful answer to know about it.
  server.failNext('messaging/identities/unlink', 'cutAfter');
  await press('Unlink, +1 555 0147');
  await waitFor(() => expect(server.world.messaging.identities).toEqual([]));
  release();
  await isGone('+1 555 0147, Mira');
});

test('answers requests, and connects a workspace in the browser', async () => {
  await openMessaging();
  await press('Approve, Flat share');
  // This button exists only once the approval has moved the group from the requests to the
  // conversations.
  await press('Leave, Flat share');
  await isGone('Flat share');
  await press("Decline, Noor's Atlas");
  await isGone('Requests');

  await press('Connect, Slack');
  await screen.findByRole('button', { name: 'Connect, Slack', disabled: false });
  server.answerLastPage('allow');
  await press("Revoke, Ben's Pip");
  await press('Disconnect, Harbour Café');
  // Without any workspace, the "Connect" row replaces "Add workspace", so this also shows that the
  // disconnection was applied.
  await isGone('Add workspace');
});

test.each([
  ['Unlink, +1 555 0147', 'Disconnect +1 555 0147?'],
  ['Leave, Choir', 'Leave Choir?'],
  ["Revoke, Ben's Pip", "Disconnect Ben's Pip?"],
])('"%s" asks first', async (button, title) => {
  await openMessaging();
  // Presses the first button, "Cancel", instead of the last one.
  jest.mocked(presentAlert).mockResolvedValueOnce(0);
  // Drops the requests of the initial load, so that anything found below was caused by the button.
  server.requests.length = 0;
  await press(button);
  const [alert] = jest.mocked(presentAlert).mock.lastCall!;
  expect(alert).toMatchObject({ title, buttons: [{ text: 'Cancel' }, {}] });
  expect(server.requests).toEqual([]);
});

test('loads again on retry', async () => {
  server.failNext('messaging/channels/list', { status: 500 });
  await act(() => router.push('/messaging'));
  await press('Retry');
  await screen.findByText('Choir');
});

test('keeps the edited rules of a room after an error, and saves them on retry', async () => {
  await openMessaging();
  await fireEvent.press(screen.getByText('#events'));
  await screen.findByText('Mentions only');
  await choose('Replies to', 'Every message');
  await choose('Calendar', 'Group updates');
  // Too high on purpose: 1000 typed hours are saved as 720.
  await fireEvent.changeText(screen.getByLabelText('Calendar rollup hours'), '1000');
  await fireEvent.changeText(screen.getByLabelText('Instructions for this room'), 'Be kind');

  const body = JSON.stringify({ json: { message: 'This room is being moved' } });
  server.failNext('externalConversations/updatePolicy', { status: 400, body });
  await press('Save');
  await screen.findByRole('button', { name: 'Save', disabled: false });
  const [alert] = jest.mocked(presentAlert).mock.calls.at(-1)!;
  expect(alert).toMatchObject({ title: 'This room is being moved' });
  // Keeps the second save pending, so that the locked fields can be checked before the answer.
  const respond = server.hold('externalConversations/updatePolicy');
  await press('Save');
  for (const label of ['Instructions for this room', 'Calendar rollup hours'])
    expect(screen.getByLabelText(label).props.editable).toBe(false);
  for (const name of ['Replies to', 'Calendar', 'Reset'])
    expect(screen.getByRole('button', { name })).toBeDisabled();
  respond();
  await isGone('Replies to');
  // The policy of the tickets sender was not edited, and must survive the save of the calendar
  // one.
  expect(server.world.messaging.conversations).toMatchObject([
    {
      teamChatAmbientEnabled: true,
      teamChatRules: 'Be kind',
      automatedSenderPolicies: {
        'sender-calendar': { mode: 'rollup', rollupHours: 720 },
        'sender-tickets': { mode: 'rollup', rollupHours: 24 },
      },
    },
  ]);
});

test('shows that a room no longer exists, unless it has unsaved changes', async () => {
  await act(() => router.push('/team-conversation?conversationId=conversation-events'));
  const instructions = await screen.findByLabelText('Instructions for this room');
  const { value: saved } = instructions.props;
  await fireEvent.changeText(instructions, 'Be kind');
  const leaveAndReturn = async () => {
    await act(() => router.push('/'));
    server.requests.length = 0;
    await act(() => router.back());
    // Shows that the screen has started to read again. The pause after it gives the answer time to
    // be applied.
    await waitFor(() => expect(server.requests.map(({ path }) => path)).toContain('bots/list'));
    await act(() => new Promise((resolve) => setTimeout(resolve, 100)));
  };
  server.world.messaging.conversations.pop();
  await leaveAndReturn();
  // Typing the saved text again leaves nothing unsaved, so the next read may replace the editor.
  await fireEvent.changeText(screen.getByDisplayValue('Be kind'), saved);
  await leaveAndReturn();
  await screen.findByText("This page isn't available");
  expect(screen.queryByRole('button', { name: 'Save' })).toBeNull();
});
