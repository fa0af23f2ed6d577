/*
 * Checks what a TalkBack user hears: the announcements made on their own and the lines read while
 * moving through a screen. The tests cover signing in, a chat, a failed run, form fields, a bot's
 * settings and the activity list. Those with whole screens run against a local server; the two for
 * single components need none. Lists are mostly compared in full, so an added, missing or
 * reordered line fails a test.
 */
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { AccessibilityInfo, Dimensions, TextInput, View } from 'react-native';

import { DEMO_LOGIN, type LocalServer, startLocalServer } from '../../../localServer/src';
import { BotSettingsScreen } from '../bots/settings/botSettingsScreen';
import { HomeRoute } from '../inbox/homeScreen';
import { ThreadErrorNotice } from '../runs/runErrorNotice';
import { queryClient } from '../server/queryCache';
import { signedInServer } from '../server/testing/realServer';
import { saveApiBase } from '../session/changeServer';
import { SignIn } from '../signIn/signInScreen';
import { openScreen, openThread, pause, press } from '../thread/testing/threadOnScreen';
import { FormField } from '../ui/formField';
import { announced, readAloud } from '../ui/testing/talkBack';
import { FieldRow } from '../vault/fieldRow';

// Without this mock, jest-expo searches the whole project for each missing native module.
jest.mock('../platform/nativeModule', () => ({ optionalNativeModule: () => null }));
// Avatars render nothing, so they add no lines to what is read.
jest.mock('../avatars/botAvatar', () => ({ BotAvatar: () => null }));
jest.mock('../avatars/logoAvatar', () => ({ LogoAvatar: () => null }));
// The second value is fixed to true, so views that wait to be near the window show their content
// although nothing is laid out here.
jest.mock('../platform/nearWindow', () => ({ useNearWindow: () => [null, true] }));
jest.mock('../platform/pushNotifications', () => require('../platform/pushNotifications.web'));

// Methods of the native views that the test renderer lacks.
Object.assign(TextInput.prototype, { setSelection() {} });
Object.assign(View.prototype, { getBoundingClientRect: () => ({ height: 0 }) });

/**
 * Undefined in tests that render a component without a server.
 */
let server: LocalServer | undefined;
// Announcements are compared as whole lists, so calls recorded by an earlier test must not remain.
// The window gets the size of a phone, whatever an earlier test left.
beforeEach(() => {
  jest.clearAllMocks();
  Dimensions.set({ window: { width: 412, height: 915, scale: 2, fontScale: 1 } });
});
// Screens are unmounted first, so that none still uses the cache or the server when these go.
// Resetting the variable keeps a test without a server from stopping the previous one again.
afterEach(async () => {
  await cleanup();
  queryClient.clear();
  await server?.stop();
  server = undefined;
});

/**
 * Works only in a chat with Mira, whose name is part of the field's label.
 */
const send = async (text: string) => {
  await fireEvent.changeText(screen.getByLabelText('Message Mira'), text);
  await press('Send');
};
/** Removes times and dates. */
const withoutClock = (lines: readonly string[]) =>
  lines
    .filter((line) => !/\d, heading$|M, heading$/.test(line))
    .map((line) => line.replace(/\d+:\d\d\s[AP]M/, '0:00'));
/**
 * Part of the last message in the sample chat. Once it is found, the thread has loaded.
 */
const LAST = /for forty people/;

test('the sign-in form with a wrong password', async () => {
  server = await startLocalServer();
  // Must precede opening the screen, so that the form talks to the local server. This is also why
  // the last line read names a custom server; its pattern leaves the rest of the address open.
  await saveApiBase(server.address);
  await openScreen('/sign-in?mode=in', { './sign-in.tsx': { default: SignIn } });
  await fireEvent.changeText(await screen.findByPlaceholderText('Email'), DEMO_LOGIN.email);
  // The email belongs to an existing account, so the password is what gets refused.
  await fireEvent.changeText(screen.getByPlaceholderText('Password'), 'a guess');
  await fireEvent.press(screen.getByRole('button', { name: 'Sign in' }));
  await screen.findByRole('alert');
  expect(announced()).toEqual(['Invalid email or password']);
  expect(readAloud()).toEqual([
    'Sign in to Wemblix, heading',
    'ada@wemblix.example, Email',
    'a guess, Password',
    'Show password, button',
    'Invalid email or password, alert',
    'Sign in, button',
    'Don’t have an account?',
    'Sign up, button',
    expect.stringMatching(/^Custom server 127.*, button$/),
  ]);
});

// Sends three messages: one that fails, one answered by a card and one answered by a question. It
// then compares the announcements, the whole chat as read aloud, and finally the button for
// jumping to the end.
test('a chat with a reply', async () => {
  // Set before the chat opens, so that it finds a screen reader running.
  jest.mocked(AccessibilityInfo.isScreenReaderEnabled).mockResolvedValue(true);
  server = await signedInServer();
  await openThread();
  await screen.findByText(LAST);
  // Applies to the next send alone; the two after it get through.
  server.failNext('threads/send', { status: 400 });
  await send('A word too many');
  // Each message waits for the announcement of the one before. Sent without a pause, they could be
  // announced in a different order.
  await waitFor(() => expect(announced().length).toBeGreaterThan(0));
  // The reply consists of a card only.
  await send('focus');
  await waitFor(() => expect(announced().length).toBeGreaterThan(1));
  await send('question');
  await waitFor(() => expect(announced().length).toBeGreaterThan(2));
  // A card is announced by its question without the options. 'question' brings two messages from
  // Mira, and only the one that asks something is in the list.
  expect(announced()).toEqual([
    'Not sent',
    'Mira: What do you want me on first?',
    'Mira: Who is it for?',
  ]);
  // Times vary by run, so 'You, focus, 9:41 AM' becomes 'You, focus, 0:00'. Headings that end in a
  // time or a number are dropped, while 'What do you want me on first?, heading' stays. Table rows
  // repeat the column names before each value, and the unsent message comes after the later ones.
  expect(withoutClock(readAloud())).toEqual([
    'You, We need twelve new chairs. Who has good ones?, 0:00',
    'Mira',
    'I asked around.',
    'Here are the offers side by side:',
    'Shop, Chairs, Price each, Delivery, Rating',
    'Shop: Harbour Supplies, Chairs: 12, Price each: $84.00, Delivery: Friday, Rating: ★★★★',
    'Shop: Corner Store, Chairs: 12, Price each: $79.50, Delivery: in two weeks, Rating: ★★★',
    expect.stringContaining('Delivery: tomorrow, to the second floor'),
    'Corner Store is the cheapest, but late.',
    '0:00',
    'You, And a picture for the invitation, please, 0:00',
    'Mira',
    'How about this one?',
    'Open image Harbour.png, button',
    '0:00',
    'You, Lovely! Is the room booked?, 0:00',
    'Mira, Yes: Thursday at six, for forty people., 0:00',
    '👍',
    'You, focus, 0:00',
    'Mira',
    'What do you want me on first?, heading',
    'Dismiss, button',
    'A bit of everything, button',
    'Day-to-day work, button',
    'Inbox & email, button',
    'Research & writing, button',
    '0:00',
    'You, question, 0:00',
    'Mira, One thing is missing in the letter., 0:00',
    'Mira',
    'Who is it for?',
    'Type your answer',
    'Send answer, disabled, button',
    '0:00',
    'A word too many. Not sent, button, Long press to delete',
    'Attach file, button',
    'Message Mira',
    'Dictate, button',
    'Call, button',
    'Stop, button',
  ]);

  // Scrolling with TalkBack fires no drag events.
  const [list] = screen.container.queryAll(({ type }) => type === 'RCTScrollView');
  // The content is 2000 high and the visible part 600, so the end is reached at 2000 - 600 = 1400.
  const scrollTo = (y: number) =>
    fireEvent.scroll(list!, {
      nativeEvent: {
        contentOffset: { x: 0, y },
        contentSize: { width: 390, height: 2000 },
        layoutMeasurement: { width: 390, height: 600 },
      },
    });
  // At 0, the end is 1400 away and the button must appear. At 1400 it must go again. Both checks
  // wait, as the button may follow the scroll event with a delay.
  await scrollTo(0);
  const isAway = () => screen.queryByRole('button', { name: /^Jump to latest/ }) !== null;
  await waitFor(() => expect(isAway()).toBe(true));
  await scrollTo(1400);
  await waitFor(() => expect(isAway()).toBe(false));
});

// The summary and the reason form a single announcement, joined by a line break, but are read as
// two separate lines.
test('the reason of a failed run', async () => {
  await render(
    <ThreadErrorNotice summary="No credit is left" error="Ask the owner of the space" />,
  );
  expect(announced()).toEqual(['No credit is left\nAsk the owner of the space']);
  expect(readAloud()).toEqual(['No credit is left', 'Ask the owner of the space']);
});

// The content is read before the name: 'Norway, Country'. In an empty field, the placeholder takes
// the place of the content, as in 'Optional, API key'.
test('the names of fields with a text or a placeholder', async () => {
  await render(
    <>
      <FieldRow label="Country" value="Norway" />
      <FormField title="API key" placeholder="Optional" />
    </>,
  );
  expect(readAloud()).toEqual([
    'Country',
    'Norway, Country',
    'API key, heading',
    'Optional, API key',
  ]);
});

test("a bot's settings", async () => {
  server = await signedInServer();
  await openScreen('/bot-settings?botId=bot-mira', {
    './bot-settings.tsx': { default: BotSettingsScreen },
  });
  // Opens the section that holds the rows from 'Model' on.
  await press('Advanced');
  // The lines are read once, without retrying, so the opened section gets time to settle first.
  await pause(500);
  expect(readAloud()).toEqual([
    'Edit avatar, button',
    'Edit name, Mira, button',
    'Notifications, heading',
    'When it finishes or needs input, on, switch',
    'Advanced, expanded, button',
    'Model, heading',
    'Model, Space default (Large 1), button',
    'Thinking, Default, button',
    'Computer, heading',
    // On a phone, a native row replaces this heading and includes it in the label of each choice.
    'Computer',
    'Team, selected, button',
    'Private, button',
    'Voice, heading',
    'Call voice, button',
    'Read replies aloud, off, switch',
    'Permissions, heading',
    'Daily check-ins on unfinished work, on, switch',
    'Manage other bots, on, switch',
    'Instructions, heading',
    'Instructions',
    'MCP servers, heading',
    'Calendar',
    'https://tools.wemblix.example/mcp',
    'Add server, button',
    'Export, button',
    'Clear conversation, button',
  ]);
});

test('the activity of a space', async () => {
  server = await signedInServer();
  await openScreen('/', { './index.tsx': { default: HomeRoute } });
  await press('Activity');
  // This button stands for the loaded list; reading earlier could miss its rows.
  await screen.findByRole('button', { name: 'Collapse Recent' });
  // Ages depend on the time of the run: both '3m ago' and '2h ago' become 'a while ago'.
  const lines = readAloud().map((line) => line.replace(/\d+[mhd] ago/, 'a while ago'));
  // Compares the first nine lines, down to the two newest entries, so that more activity further
  // down doesn't matter.
  expect(lines.slice(0, 9)).toEqual([
    'Account, button',
    'Ada & friends, button',
    'Activity, selected, button',
    'Search, button',
    'Create, button',
    'Expand Unread, 2, collapsed, button',
    'Collapse Recent, 6, expanded, button',
    'Mira, Done, Lovely! Is the room booked?, a while ago, button',
    'Mira, Done, And a picture for the invitation, please, a while ago, button',
  ]);
  // Searched for in all lines, because its position isn't part of the check.
  expect(lines).toContain('Delete section, Money, button');
});
