import { act, cleanup, screen, waitFor } from '@testing-library/react-native';
import { AppState, type AppStateStatus } from 'react-native';

import { signedInServer } from '../../server/testing/realServer';
import { openThread } from '../testing/threadOnScreen';

// Without this mock, jest-expo searches the whole project for each missing native module.
jest.mock('../../platform/nativeModule', () => ({ optionalNativeModule: () => null }));
jest.mock('../../avatars/botAvatar', () => ({ BotAvatar: () => null }));

test('marks messages as read that arrived while the app was in the background', async () => {
  const listeners = new Set<(state: AppStateStatus) => void>();
  jest.spyOn(AppState, 'addEventListener').mockImplementation((_, listener) => {
    listeners.add(listener);
    return { remove: () => listeners.delete(listener) } as never;
  });
  const setAppState = (state: AppStateStatus) =>
    act(() => {
      AppState.currentState = state;
      for (const listener of listeners) listener(state);
    });

  const server = await signedInServer();
  const sent = (path: string) => server.requests.filter((request) => request.path === path);
  const thread = server.world.threads.get('bot-mira')!;
  await openThread();
  await waitFor(() => expect(sent('threads/subscribe')).toHaveLength(1));
  await setAppState('background');
  thread.post({ role: 'bot', blocks: [{ kind: 'text', text: 'Here is the plan.' }] });
  const now = Date.now();
  jest.spyOn(Date, 'now').mockReturnValue(now + 600_000);
  const lists = sent('bots/list').length;
  await setAppState('active');
  await screen.findByText('Here is the plan.');
  await waitFor(() => expect(thread.isUnread()).toBe(false));
  expect(sent('bots/list').length).toBeGreaterThan(lists);

  jest.restoreAllMocks();
  await cleanup();
  await server.stop();
});
