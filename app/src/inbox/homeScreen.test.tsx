/*
 * Runs the home screen inside the router against a local server, and checks visible text, received
 * requests and the data on the server. `beforeEach` signs in to a fresh server, then `startApp` or
 * `openHome` renders the app. Most races are staged in the same way: `hold` keeps a response back,
 * the test acts in the meantime, and calling the returned function lets the response through.
 * Stores and caches at module level survive an unmount, which is how a restart of the app is
 * simulated.
 */
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { router, Stack, useLocalSearchParams } from 'expo-router';
import { renderRouter } from 'expo-router/testing-library';
import * as SecureStore from 'expo-secure-store';
import { Dimensions, Text } from 'react-native';

import type { LocalServer } from '../../../localServer/src';
import { cancelFocusPrompt } from '../chats/focusPrompt';
import { presentAlert } from '../platform/alertDialog';
import { queryClient } from '../server/queryCache';
import { whileSessionMayEnd } from '../server/sessionRejection';
import { signedInServer } from '../server/testing/realServer';
import { clearSessionToken } from '../session/sessionToken';
import { selectedSpaceId } from '../session/spaceSelection';
import { explicitSignInRoute } from '../signIn/signInRoutes';
import { useUnsavedWork } from '../ui/unsavedWork';
import { FirstInbox, loadFirstInbox } from './firstInbox';
import { activityMode } from './homePreferences';
import { HomeRoute, InboxPane } from './homeScreen';

/** Identities of the rendered avatars, in order. */
const mockRendered: string[] = [];
// Records the identity instead of drawing, so each entry stands for one render of a row's avatar.
// The array's name has to start with `mock`: Jest moves this call above the imports and rejects
// references to other outer variables.
jest.mock('../avatars/botAvatar', () => ({
  BotAvatar({ identity }: { identity: string }) {
    mockRendered.push(identity);
    return null;
  },
}));
// Like browsers, without push notifications.
jest.mock('../platform/pushNotifications', () => require('../platform/pushNotifications.web'));
/** Selects the last button of every alert. */
jest.mock('../platform/alertDialog', () => ({
  presentAlert: jest.fn(async ({ buttons }) => buttons.length - 1),
}));

/**
 * Only the inbox is real. The other routes print a fixed text or their parameters, which shows
 * where a navigation ended.
 */
const routes = {
  _layout: () => <Stack screenOptions={{ headerShown: false }} />,
  index: HomeRoute,
  search: () => <Text>Nothing found</Text>,
  thread: () => <Text>Chat with {useLocalSearchParams().name}</Text>,
  'sign-in': () => <Text>Sign {useLocalSearchParams().mode ?? 'up'}</Text>,
};

let server: LocalServer;
beforeEach(async () => {
  // Clears recorded calls but keeps implementations, so `alerts()` starts empty and the alert mock
  // still answers.
  jest.clearAllMocks();
  // A phone in portrait. Set before each test, because one of them switches to a wide window.
  Dimensions.set({ window: { width: 412, height: 915, scale: 2, fontScale: 1 } });
  server = await signedInServer();
});
afterEach(async () => {
  // The query cache and a pending focus prompt belong to modules, so they would otherwise reach
  // into the next test.
  queryClient.clear();
  cancelFocusPrompt();
  await server.stop();
});

async function startApp(screens: Parameters<typeof renderRouter>[0] = routes) {
  await renderRouter(screens, { initialUrl: '/' });
  // Runs the timers that follow the first paint.
  await act(() => jest.advanceTimersByTimeAsync(100));
  // From here on, tests wait for actual responses and delays, which fake timers would never let
  // pass.
  jest.useRealTimers();
}
/**
 * A visible Otto means that chats are listed, but not that they came from the server: they may be
 * cached.
 */
async function openHome() {
  await startApp();
  await findButton(/^Otto/);
}

const findButton = (name: RegExp | string) => screen.findByRole('button', { name });
const press = async (name: RegExp | string) => fireEvent.press(await findButton(name));
/**
 * The list is recognized by its `refreshControl` prop. The helpers below call its handlers
 * directly, since there is no real scrolling in tests.
 */
const chatList = () => screen.container.queryAll(({ props }) => props.refreshControl)[0]!;
/**
 * `home.refresh` returns a promise, so awaiting this waits for the whole refresh, not just its
 * start.
 */
const pullDown = () => act(() => chatList().props.refreshControl.props.onRefresh());
const scrollToEnd = () => fireEvent(chatList(), 'endReached');
/** Triggers an accessibility action. */
const perform = async (actionName: string, name: string) =>
  fireEvent(await findButton(name), 'accessibilityAction', { nativeEvent: { actionName } });
/**
 * Counts from the start of the test, unless the test empties `server.requests` in between.
 */
const sent = (path: string) => server.requests.filter((request) => request.path === path);
const alerts = () => jest.mocked(presentAlert).mock.calls.map(([{ title }]) => title);

test('rerenders only rows whose data has changed', async () => {
  await openHome();
  // The list is longer than the first batch of rows and hasn't reported its end, so the archive
  // must not be requested yet.
  expect(sent('bots/listArchived')).toHaveLength(0);
  await scrollToEnd();
  await screen.findByText('Archived');
  // Both records are emptied after everything has loaded, so that only the refresh is measured.
  mockRendered.length = 0;
  server.requests.length = 0;
  await pullDown();
  expect(sent('spaces/list')).toHaveLength(1);
  // The list was fetched again, but no avatar rendered: rows with equal data have to keep their
  // props.
  expect(mockRendered).toEqual([]);

  server.receive('bot-juno', 'Any news?');
  await pullDown();
  await screen.findByText('Any news?');
  expect(mockRendered).toEqual(['bot-juno']);
});

test('loads the archived chats without a scroll if the list is short', async () => {
  // Leaves Otto as the only active bot, which puts the list below the limit for waiting until a
  // scroll.
  for (const bot of server.world.bots.values())
    if (bot.name !== 'Otto') bot.archivedAt = new Date().toISOString();
  await openHome();
  await findButton(/^Archived/);
});

test('shows the cached inbox until the server responds, and keeps it after an error', async () => {
  await openHome();
  await screen.unmount();
  // Held before the second start, so the Otto that `openHome` finds can only come from the cache.
  const answer = server.hold('spaces/list');
  await openHome();
  answer();
  await server.leave();
  await pullDown();
  await screen.findByText('Could not reach the server');
  expect(screen.getByRole('button', { name: /^Otto/ })).toBeTruthy();
  await server.comeBack();
  await pullDown();
  expect(screen.queryByText('Could not reach the server')).toBeNull();
});

test('after a lost connection, shows an error only if a second attempt fails, and then reloads', async () => {
  await openHome();
  await server.leave();
  await press('Search');
  await screen.findByText('Nothing found');
  await act(() => router.back());
  // After one second, the second attempt must not have failed yet. The error is expected only
  // after this wait.
  await act(() => new Promise((resolve) => setTimeout(resolve, 1000)));
  expect(screen.queryByText('Could not reach the server')).toBeNull();
  await screen.findByText('Could not reach the server');

  server.receive('bot-juno', 'Any news?');
  await server.comeBack();
  // Nothing is pulled or pressed here: the inbox has to notice by itself that the server is back.
  await screen.findByText('Any news?');
  await waitFor(() => expect(screen.queryByText('Could not reach the server')).toBeNull());
});

test('opens a chat that was tapped before the app has loaded', async () => {
  await openHome();
  // The first start only fills the cache that `loadFirstInbox` reads.
  await screen.unmount();
  expect(await loadFirstInbox()).toBe(true);
  await render(<FirstInbox />);
  // The cached inbox is hidden from screen readers, so the query has to include hidden elements.
  // Events fired on this text go up to the handlers of the surrounding view.
  const pixel = screen.getByText(/^Pixel/, { includeHiddenElements: true });
  const touch = (event: string, pageY: number) =>
    fireEvent(pixel, `${event}ShouldSetResponderCapture`, { nativeEvent: { pageX: 9, pageY } });
  // The touch starts at 400. Moving to 403 is a distance of 3, within the limit of 10; moving to
  // 430 is a distance of 30 and counts as a scroll.
  await touch('start', 400);
  // A moving touch doesn't press the row.
  expect([await touch('move', 403), await touch('move', 430)]).toEqual([false, true]);
  // No inbox can open chats yet, so the press is only remembered. It survives the unmount, and the
  // real inbox opens the chat when it is drawn.
  await fireEvent.press(pixel);
  await screen.unmount();
  await startApp();
  await screen.findByText('Chat with Pixel');
  await act(() => router.back());
  await pullDown();
  await screen.unmount();

  await activityMode.save(true);
  expect(await loadFirstInbox()).toBe(false);
  // Preferences outlive the test, so activity mode has to be switched off again for the following
  // ones.
  await activityMode.save(false);
});

test('opens a screen only once for two taps, and a chat in its own space', async () => {
  await openHome();
  for (const [name, opened] of [
    ['Search', 'Nothing found'],
    [/^Pixel/, 'Chat with Pixel'],
  ] as const) {
    const tapped = await findButton(name);
    await fireEvent.press(tapped);
    // Presses the same element again, as a double tap would, even if the first tap has already
    // started a navigation.
    await fireEvent.press(tapped);
    await screen.findByText(opened);
    await act(() => router.back());
    // After going back once, nothing may be left to go back to. A second opened screen would still
    // be on the stack.
    expect(router.canGoBack()).toBe(false);
  }
  // Pixel belongs to another space than the one selected at the start, so opening the chat has to
  // have switched it.
  expect(selectedSpaceId()).toBe('space-studio');
  await pullDown();
});

test('keeps an optimistic unread state during a refetch', async () => {
  await openHome();
  const name = () => screen.getByText('Mira');
  // While this request is held, a refresh returns data that may not contain the change yet. The
  // local state has to win over it.
  const answer = server.hold('threads/markUnread');
  await perform('unread', 'Mira – Leader');
  await pullDown();
  expect(name()).toHaveStyle({ fontWeight: '700' });
  await perform('read', 'Mira – Leader');
  expect(name()).not.toHaveStyle({ fontWeight: '700' });
  answer();
  // The opposite change was made while the first was still pending. In the end, each of them has
  // been sent exactly once.
  await waitFor(() => expect(sent('threads/markRead')).toHaveLength(1));
  await pullDown();
  expect(name()).not.toHaveStyle({ fontWeight: '700' });
  expect(sent('threads/markUnread')).toHaveLength(1);
});

test('hides an archived chat at once, and restores it after an error', async () => {
  await openHome();
  server.failNext('bots/archive', { status: 500 });
  // Holding the response that will fail leaves time to see that the chat disappears before the
  // server has answered.
  const answer = server.hold('bots/archive');
  await perform('archive', 'Mira – Leader');
  expect(screen.queryByText('Mira')).toBeNull();
  answer();
  await screen.findByText('Mira');
  expect(alerts()).toEqual(['Could not archive bot']);
  // `failNext` applies to a single request, so the same action now succeeds.
  await perform('archive', 'Mira – Leader');
  await waitFor(() => expect(server.world.bots.get('bot-mira')?.archivedAt).toBeTruthy());
  expect(screen.queryByText('Mira')).toBeNull();
});

test('a late response does not close the sheet of another chat', async () => {
  await openHome();
  // Otto's update stays pending while his sheet is cancelled and Juno's is opened. Its response
  // must then leave Juno's sheet alone.
  const answer = server.hold('bots/update');
  await fireEvent(await findButton(/^Otto/), 'longPress');
  await press('Pin');
  await press('Cancel');
  await fireEvent(await findButton(/^Juno/), 'longPress');
  answer();
  // The row is behind the open sheet and thus hidden. Waiting for it ensures that the late
  // response has been handled before the sheet is checked.
  await screen.findByRole('button', { name: 'Otto – Bookkeeping', includeHiddenElements: true });
  expect(screen.getByRole('heading', { name: 'Juno' })).toBeTruthy();

  // A failed update keeps the sheet open with the message, so the same section can be pressed
  // again. The sheet closes only after that succeeds.
  server.failNext('bots/update', { status: 400, body: '{"json":{"message":"No room"}}' });
  await press('Money');
  await screen.findByText('No room');
  await press('Money');
  await waitFor(() => expect(screen.queryByRole('heading', { name: 'Juno' })).toBeNull());
  expect(server.world.bots.get('bot-juno')?.sectionId).toBe('section-money');
});

test('does not open a new bot after the user has left the inbox', async () => {
  await openHome();
  const answer = server.hold('bots/create');
  // The second round runs while the first creation is still held, and has to be ignored: only one
  // request is expected below.
  for (const _ of [1, 2]) {
    await press('Create');
    await fireEvent.press(await screen.findByRole('menuitem', { name: 'New bot' }));
  }
  await press(/^Otto/);
  await screen.findByText('Chat with Otto');
  answer();
  // Waiting for this request proves that the creation went on after the response. Checking the
  // screen earlier would prove nothing.
  await waitFor(() => expect(sent('onboarding/start')).toHaveLength(1));
  expect(sent('bots/create')).toHaveLength(1);
  expect(screen.getByText('Chat with Otto')).toBeTruthy();
});

/**
 * A screen whose work is always unsaved: both ways to save it resolve to false.
 */
function Notes() {
  const stays = async () => false;
  const work = { canSave: true, save: stays, finishSave: stays, isLeaving: () => false };
  useUnsavedWork({ isUnsaved: true, ...work });
  return <Text>Half a sentence</Text>;
}

test('a new bot does not replace a screen with unsaved work next to the inbox', async () => {
  // Wide enough to show the inbox next to another screen. The layout mounts the pane outside the
  // stack, so opening a screen doesn't cover it.
  Dimensions.set({ window: { width: 1280, height: 800, scale: 2, fontScale: 1 } });
  const _layout = () => (
    <>
      <InboxPane />
      <Stack screenOptions={{ headerShown: false }} />
    </>
  );
  await startApp({ ...routes, _layout, notes: Notes });
  // Runs `meanwhile` after the server has received the request but before the app gets the
  // response. Emptying the requests lets the second call expect a count of one again.
  const create = async (meanwhile: () => void) => {
    const answer = server.hold('bots/create');
    await press('Create');
    await fireEvent.press(await screen.findByRole('menuitem', { name: 'New bot' }));
    await waitFor(() => expect(sent('bots/create')).toHaveLength(1));
    server.requests.length = 0;
    await act(meanwhile);
    answer();
    await waitFor(() => expect(sent('onboarding/start')).toHaveLength(1));
  };
  // The counterpart: if nothing happens in the meantime, the new chat does open.
  await create(() => {});
  await screen.findByText(/^Chat with/);
  // When this creation starts, nothing is unsaved, so the user hasn't agreed to discard anything.
  // The notes opened later must stay.
  await create(() => router.push('/notes'));
  // There is no event for a navigation that doesn't happen, so a wrong one gets 100 ms to show up.
  await act(() => new Promise((resolve) => setTimeout(resolve, 100)));
  screen.getByText('Half a sentence');
});

test('ignores a second tap on "New section" that hits the row below', async () => {
  await openHome();
  await fireEvent(await findButton(/^Juno/), 'longPress');
  await press('New section');
  // Pressed right after the sheet has changed. If it counted, Juno would move to that section,
  // which would send an update.
  await press('Clients');
  screen.getByLabelText('Section name');
  expect(sent('bots/update')).toHaveLength(0);
});

test('recognizes changes whose response was lost', async () => {
  await openHome();
  // The server makes the change, but the response is lost. The app has to find out from reloaded
  // data that it worked.
  server.failNext('botSections/create', 'cutAfter');
  await fireEvent(await findButton(/^Juno/), 'longPress');
  await press('New section');
  await fireEvent.changeText(screen.getByLabelText('Section name'), 'Trips');
  await press('Create section');
  await findButton('Collapse Trips');
  // A blind repetition would have created a second section of the same name.
  expect(sent('botSections/create')).toHaveLength(1);
  server.failNext('bots/update', 'cutAfter');
  await perform('unpin', 'Mira – Leader');
  // The chat moves to the new section, and the lost request is repeated.
  await waitFor(() => expect(sent('bots/update')).toHaveLength(3));

  await press('Studio');
  await waitFor(() => expect(selectedSpaceId()).toBe('space-studio'));
  await pullDown();
  server.failNext('spaces/remove', 'cutAfter');
  await press('Space actions for Studio');
  // The mocked alert chooses the last button, which confirms the deletion.
  await fireEvent.press(await screen.findByRole('menuitem', { name: 'Delete space' }));
  await waitFor(() => expect(selectedSpaceId()).toBe('space-home'));
  await waitFor(() => expect(screen.queryByText('Studio')).toBeNull());
  // Archived chats of the space are gone, too.
  await scrollToEnd();
  await findButton('Archived, 1');
  // Only the question was asked. The lost response to the deletion must not cause an error alert.
  expect(alerts()).toEqual(['Delete Studio and its 2 bots?']);
});

test('after deleting a space, the next one has to be stored before any chat opens', async () => {
  await openHome();
  await press('Studio');
  await waitFor(() => expect(selectedSpaceId()).toBe('space-studio'));
  await pullDown();
  // Storing a selection may either write or delete an entry, so both functions have to fail.
  const writes = [SecureStore.setItemAsync, SecureStore.deleteItemAsync].map((write) =>
    jest.mocked(write as typeof SecureStore.deleteItemAsync),
  );
  // The implementations are kept to be put back later, since `mockRejectedValue` replaces them and
  // clearing mocks between tests doesn't restore them.
  const works = writes.map((write) => write.getMockImplementation());
  for (const write of writes) write.mockRejectedValue(new Error('locked'));
  await press('Space actions for Studio');
  await fireEvent.press(await screen.findByRole('menuitem', { name: 'Delete space' }));
  await screen.findByText('Could not switch spaces');
  expect(alerts()).toEqual(['Delete Studio and its 2 bots?']);
  // The next space is selected although it couldn't be stored. Until it is, the space counts as
  // uncertain.
  expect(selectedSpaceId()).toBe('space-home');
  // `openChat` returns without an alert while the space is uncertain, so the press has no effect.
  await press(/^Otto/);
  expect(router.canGoBack()).toBe(false);

  for (const [index, write] of writes.entries()) write.mockImplementation(works[index]);
  // Selects the same space again, this time with working storage. Chats open again once the error
  // is gone.
  await press('Try again.');
  await waitFor(() => expect(screen.queryByText('Could not switch spaces')).toBeNull());
  await press(/^Otto/);
  await screen.findByText('Chat with Otto');
});

test('shows the sign-in when the session ends, and ignores a late response', async () => {
  // Held before the start, so no chats arrive. That is why this test uses `startApp`: `openHome`
  // would wait for Otto in vain.
  const answer = server.hold('spaces/list');
  await startApp();
  await waitFor(() => expect(sent('spaces/list')).not.toHaveLength(0));
  await act(() => clearSessionToken());
  answer();
  await screen.findByText('Sign in');
  // The sign-in has replaced the inbox instead of being opened on top of it, so going back can't
  // reveal the chats.
  expect(router.canGoBack()).toBe(false);
});

test('"Sign in" does not reopen the form if the session ends during the request', async () => {
  let endTask = () => {};
  // Keeps this task pending until `endTask` is called at the end. Meanwhile, the expired session
  // is shown as an error with a button to sign in.
  void whileSessionMayEnd(() => new Promise<void>((resolve) => (endTask = resolve)));
  server.accounts.endSessions();
  await startApp();
  const release = server.hold('notifications/unregisterPush');
  // Not awaited yet, because the sign-out that it starts depends on the held request.
  const pressed = press('Sign in');
  await waitFor(() => expect(sent('notifications/unregisterPush')).toHaveLength(1));
  const openForm = jest.spyOn(router, 'dismissTo');
  await clearSessionToken();
  // Clearing the token opens the form without the button. That call is then forgotten, so the last
  // check only sees what the button's handler does after its request has ended.
  await waitFor(() => expect(openForm).toHaveBeenCalledWith(explicitSignInRoute));
  openForm.mockClear();
  release();
  await pressed;
  expect(openForm).not.toHaveBeenCalled();
  endTask();
});
