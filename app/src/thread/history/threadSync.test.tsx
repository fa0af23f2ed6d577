import { act, cleanup, screen, waitFor } from '@testing-library/react-native';
import { router } from 'expo-router';
import { AppState, type AppStateStatus } from 'react-native';

import type { LocalServer } from '../../../../localServer/src';
import { signedInServer } from '../../server/testing/realServer';
import { openThread } from '../testing/threadOnScreen';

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
  expect(sent('bots/list').length).toBeGreaterThan(lists);
});

test('after a return of the app, a chat below another one waits until it gains focus', async () => {
  const chatsOf = (path: string) =>
    sent(path).map(({ body }) => JSON.parse(body).json.botId as string);
  await openThread();
  await waitFor(() => expect(chatsOf('threads/subscribe')).toEqual(['bot-mira']));
  await act(() => router.push('/thread?botId=bot-otto&name=Otto'));
  await waitFor(() => expect(chatsOf('threads/subscribe')).toEqual(['bot-mira', 'bot-otto']));

  // While the app is in the foreground, both receive messages.
  server.receive('bot-mira', 'Still here.');
  await screen.findByText('Still here.', { includeHiddenElements: true });

  await setAppState('background');
  server.receive('bot-mira', 'Here is the plan.');
  passTime(600_000);
  server.requests.length = 0;
  await setAppState('active');
  await waitFor(() => expect(chatsOf('threads/subscribe')).toEqual(['bot-otto']));
  expect(chatsOf('threads/get')).toEqual(['bot-otto']);

  await act(() => router.back());
  await screen.findByText('Here is the plan.');
  await waitFor(() => expect(chatsOf('threads/subscribe')).toEqual(['bot-otto', 'bot-mira']));
});
