/*
 * Renders the conversation screen against a local server, and checks what happens when the app
 * returns from the background. A fake AppState delivers the state changes, and a shifted clock
 * makes the loaded messages outdated, so that a snapshot replaces the missed events. The request
 * log shows which chats load and subscribe, and in which order.
 */
import { act, cleanup, screen, waitFor } from '@testing-library/react-native';
import { router } from 'expo-router';
import { AppState, type AppStateStatus } from 'react-native';

import type { LocalServer } from '../../../../localServer/src';
import { signedInServer } from '../../server/testing/realServer';
import { openThread, pause } from '../testing/threadOnScreen';

// Without this mock, jest-expo searches the whole project for each missing native module.
jest.mock('../../platform/nativeModule', () => ({ optionalNativeModule: () => null }));
jest.mock('../../avatars/botAvatar', () => ({ BotAvatar: () => null }));

let server: LocalServer;
let setAppState: (state: AppStateStatus) => Promise<void>;
beforeEach(async () => {
  const listeners = new Set<(state: AppStateStatus) => void>();
  jest.spyOn(AppState, 'addEventListener').mockImplementation((_, listener) => {
    listeners.add(listener);
    return { remove: () => listeners.delete(listener) } as never;
  });
  setAppState = (state) =>
    act(() => {
      // Set before the listeners run, so that code reading `currentState` sees the same state as
      // the one passed to them.
      AppState.currentState = state;
      for (const listener of listeners) listener(state);
    });
  server = await signedInServer();
});
afterEach(async () => {
  jest.restoreAllMocks();
  await cleanup();
  await server.stop();
});

const sent = (path: string) => server.requests.filter((request) => request.path === path);

/**
 * Freezes the clock ahead of its current value. Repeated calls add up: two calls with 600,000 put
 * it 20 minutes ahead.
 */
function passTime(ms: number) {
  const now = Date.now();
  jest.spyOn(Date, 'now').mockReturnValue(now + ms);
}

test('marks messages as read that arrived while the app was in the background', async () => {
  const thread = server.world.threads.get('bot-mira')!;
  await openThread();
  await waitFor(() => expect(sent('threads/subscribe')).toHaveLength(1));
  await setAppState('background');
  thread.post({ role: 'bot', blocks: [{ kind: 'text', text: 'Here is the plan.' }] });
  passTime(600_000);
  const lists = sent('bots/list').length;
  await setAppState('active');
  await screen.findByText('Here is the plan.');
  await waitFor(() => expect(thread.isUnread()).toBe(false));
  // The skipped events could have changed the chat list as well, so it is requested again.
  expect(sent('bots/list').length).toBeGreaterThan(lists);
});

test('after a return of the app, each chat waits for those above it', async () => {
  const chatsOf = (path: string) =>
    sent(path).map(({ body }) => JSON.parse(body).json.botId as string);
  await openThread();
  await act(() => router.push('/thread?botId=bot-basil&name=Basil&readOnly=1'));
  await act(() => router.push('/thread?botId=bot-juno&name=Juno'));
  await act(() => router.push('/thread?botId=bot-otto&name=Otto'));
  // Three streams for four chats: the read-only one has none.
  await waitFor(() => expect(sent('threads/subscribe')).toHaveLength(3));

  for (const [top, ...below] of [
    ['bot-otto', 'bot-juno', 'bot-mira'],
    ['bot-juno', 'bot-mira'],
  ]) {
    await setAppState('background');
    server.receive('bot-mira', `Here is the plan for ${top}.`);
    passTime(600_000);
    // Starts the log anew, so that the expectations below see just the requests of this round.
    server.requests.length = 0;
    const open = server.hold('threads/subscribe');
    await setAppState('active');
    await waitFor(() => expect(chatsOf('threads/subscribe')).toEqual([top]));
    // Gives the chats below time to send a request too early. They have to wait until the stream
    // of the top one is open.
    await pause(100);
    expect(chatsOf('threads/get')).toEqual([top]);
    open();
    // The message belongs to the bottom chat, which is hidden behind the others.
    await screen.findByText(`Here is the plan for ${top}.`, { includeHiddenElements: true });
    // The read-only chat in between sends no subscription, but must still let the chat below it
    // continue.
    await waitFor(() => expect(chatsOf('threads/subscribe')).toEqual([top, ...below]));
    // Removes the top chat, so the next round starts with the one below it.
    await act(() => router.back());
  }
});
