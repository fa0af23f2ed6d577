/*
 * Opens real screens against a local server and checks when they read their data again: after an
 * outage, on focus, on opening or once the data is old. Each test starts at a plain home route and
 * then navigates, so the first request of the tested screen happens under the conditions set up
 * before. Long waits are replaced by moving a clock, and reads are counted from the requests that
 * the server recorded.
 */
import { act, screen, waitFor } from '@testing-library/react-native';
import { type Href, router, Stack } from 'expo-router';
import { renderRouter } from 'expo-router/testing-library';
import { Text } from 'react-native';

import type { LocalServer } from '../../../localServer/src';
import { AccountScreen } from '../account/accountScreen';
import { AiDataSharingScreen } from '../account/aiDataSharingScreen';
import { ArchivedBots } from '../chats/archivedChatsScreen';
import { PeerChat } from '../messages/peerChatScreen';
import { PagesScreen } from '../pages/pagesScreen';
import { rpc } from '../server/procedureCall';
import { clearQueries } from '../server/queryCache';
import { signedInServer } from '../server/testing/realServer';
import { OrganizationSettings } from '../spaces/organizationSettingsScreen';

// expo-router's testing library mocks reanimated without the functions that avatars need.
jest.mock('../avatars/botAvatar', () => ({ BotAvatar: () => null }));
jest.mock('../platform/pushNotifications', () => require('../platform/pushNotifications.web'));
jest.mock('../platform/alertDialog', () => ({ presentAlert: jest.fn(async () => 0) }));

const routes = {
  _layout: () => <Stack />,
  index: () => <Text>Home</Text>,
  account: AccountScreen,
  archived: ArchivedBots,
  consent: AiDataSharingScreen,
  organization: OrganizationSettings,
  pages: PagesScreen,
  peer: PeerChat,
};

let server: LocalServer;
beforeEach(async () => {
  server = await signedInServer();
});
// The cache outlives a test, so without clearing it the next one could show data from a server
// that has stopped.
afterEach(async () => {
  clearQueries();
  await server.stop();
});

test.each<[Href, failure: string, content: string]>([
  ['/account', 'Could not reach the server', 'Organization'],
  ['/account', 'Could not reach the server', 'Archived'],
  ['/archived', 'Could not reach the server', 'Basil'],
  ['/consent', 'Could not load permissions.', 'Hosted models'],
  ['/organization', 'Could not reach the server', 'Create organization'],
  ['/peer?botId=bot-mira&peerBotId=bot-otto', 'Could not load this chat.', 'No messages yet'],
])('%s loads once the server is back', async (href, failure, content) => {
  await renderRouter(routes, { initialUrl: '/' });
  // The server's answers and the timeouts below take real time.
  jest.useRealTimers();
  // The server has to be away before the screen opens, or the first read would succeed and no
  // failure would show.
  await server.leave();
  await act(() => router.push(href));
  await screen.findByText(failure, {}, { timeout: 8000 }); // The organization is retried first.
  await server.comeBack();
  // Screens are notified at most every five seconds.
  const now = performance.now();
  // A jump of 10 s exceeds the limit of five, so the next answered request can notify the screens.
  jest.spyOn(performance, 'now').mockReturnValue(now + 10_000);
  // This request is unrelated to the screen, and no retry button is pressed: the screen has to
  // reload by itself.
  await rpc('health');
  await screen.findAllByText(content);
});

/**
 * Failed requests count too: the test below expects two reads although the second one fails. The
 * server is new in each test, so counts start at zero.
 */
const readsOf = (procedure: string) =>
  server.requests.filter(({ path }) => path === procedure).length;

test('a list is refetched on focus, and stays visible if that fails', async () => {
  await renderRouter(routes, { initialUrl: '/' });
  jest.useRealTimers();
  await act(() => router.push('/pages?botId=bot-mira'));
  await screen.findByText('Budget');
  await act(() => router.push('/'));
  // Set after the first load, so that it hits the refetch on return.
  server.failNext('pages/list', { status: 400 });
  await act(() => router.back());
  await waitFor(() => expect(readsOf('pages/list')).toBe(2));
  // Gives the failure time to reach the screen. Without the wait, the old list would be found
  // before the error could have replaced it.
  await act(() => new Promise((resolve) => setTimeout(resolve, 50)));
  screen.getByText('Budget');
});

test('messages between bots are refetched when their screen opens, or after ten minutes', async () => {
  await renderRouter(routes, { initialUrl: '/' });
  jest.useRealTimers();
  const open = () => act(() => router.push('/peer?botId=bot-mira&peerBotId=bot-otto'));
  await open();
  await screen.findByText('No messages yet');
  const leaveAndReturn = async () => {
    await act(() => router.push('/'));
    await act(() => router.back());
    await act(() => new Promise((resolve) => setTimeout(resolve, 50)));
  };
  // The data is only moments old, so the count stays at one. The wait inside leaves time for an
  // unwanted read to arrive.
  await leaveAndReturn();
  expect(readsOf('threads/messages')).toBe(1);
  const now = Date.now();
  // 601 s is one second more than ten minutes.
  const clock = jest.spyOn(Date, 'now').mockReturnValue(now + 601_000);
  await leaveAndReturn();
  await waitFor(() => expect(readsOf('threads/messages')).toBe(2));
  // Going back removes the screen, so `open` mounts a new one. The clock stands still since the
  // second read, so the third is due to the opening and not to age.
  await act(() => router.back());
  await open();
  await waitFor(() => expect(readsOf('threads/messages')).toBe(3));
  clock.mockRestore();
});
