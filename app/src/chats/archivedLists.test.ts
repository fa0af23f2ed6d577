/*
 * Tests when `useArchivedChats` refetches and which errors it reports as the app leaves and
 * returns. The loader and the foreground state are mocked, while the query cache is the real one.
 * `openLists` mounts the hook and waits for the first result; its `returnAfter` then plays one
 * stay in the background under fake timers, so that the tests can count the loads.
 */
import { act, renderHook, waitFor } from '@testing-library/react-native';
import { aBot } from '@wemblix/client/testing';

import { clearQueries } from '../server/queryCache';
import { type ArchivedChatLists, loadAllArchivedChats } from './archivedChats';
import { removeFromArchived, useArchivedChats } from './archivedLists';

/**
 * Read by the mocked hook on each render, so a change takes effect with the next `rerender`. The
 * `mock` prefix lets the hoisted `jest.mock` factory refer to it.
 */
let mockIsInForeground = true;
jest.mock('expo-router', () => ({ useIsFocused: () => true }));
jest.mock('../platform/appForeground', () => ({
  ...jest.requireActual('../platform/appForeground'),
  useAppForeground: () => mockIsInForeground,
}));
jest.mock('./archivedChats', () => ({
  ...jest.requireActual('./archivedChats'),
  loadAllArchivedChats: jest.fn(),
}));

const load = jest.mocked(loadAllArchivedChats);
const [basil, juno] = [aBot({ id: 'basil' }), aBot({ id: 'juno' })];
const loaded: ArchivedChatLists = { bots: [basil, juno], groups: [] };
const offline = { bots: null, groups: null, error: new Error('Network request failed') };

beforeEach(() => {
  jest.useFakeTimers();
  load.mockReset().mockResolvedValue(loaded);
});
afterEach(() => {
  // The cache outlives a test, and lists left in it would change how many loads the next one
  // needs.
  clearQueries();
  jest.useRealTimers();
});

async function openLists({ isFresh }: { isFresh: boolean }) {
  const { result, rerender, unmount } = await renderHook(() => useArchivedChats(true, { isFresh }));
  // An empty list of groups is truthy too, so this waits for a response, not for groups.
  await waitFor(() => expect(result.current.groups ?? result.current.error).toBeTruthy());
  const returnAfter = async (ms: number) => {
    mockIsInForeground = false;
    await rerender({});
    await act(() => jest.advanceTimersByTimeAsync(ms));
    mockIsInForeground = true;
    await rerender({});
    // Lets the promises of a refetch settle before the test goes on.
    await act(() => jest.advanceTimersByTimeAsync(0));
  };
  return { result, returnAfter, unmount };
}

test.each([
  { name: 'the inbox keeps its lists', isFresh: false, first: loaded, reads: 1 },
  { name: 'the inbox loads failed lists', isFresh: false, first: offline, reads: 2 },
  { name: 'the list of archived chats is refetched', isFresh: true, first: loaded, reads: 2 },
])('when the app returns, $name', async ({ isFresh, first, reads }) => {
  load.mockResolvedValueOnce(first);
  const { result, returnAfter, unmount } = await openLists({ isFresh });
  // Longer than the 30 seconds after which lists are stale. The inbox still keeps complete lists,
  // since its query stays enabled in the background and no refetch is triggered.
  await returnAfter(60_000);
  expect(load).toHaveBeenCalledTimes(reads);
  expect(result.current).toMatchObject(loaded);
  await unmount();
});

test('reports an unreachable server only if a second attempt fails, and keeps the lists', async () => {
  const { result, returnAfter, unmount } = await openLists({ isFresh: true });
  load.mockResolvedValueOnce(offline);
  await returnAfter(60_000);
  await act(() => jest.advanceTimersByTimeAsync(3100));
  // The first load, the failed refetch and its second attempt.
  expect(load).toHaveBeenCalledTimes(3);
  expect(result.current.error).toBeUndefined();

  load.mockResolvedValue(offline);
  await returnAfter(60_000);
  expect(result.current.error).toBeUndefined();
  // Removed while the second attempt is still waiting. The query reads the cache after that
  // attempt, so that Juno doesn't come back with the old lists.
  removeFromArchived(juno.id);
  await act(() => jest.advanceTimersByTimeAsync(3100));
  expect(result.current).toMatchObject({ ...offline, bots: [basil], groups: [] });

  // An error that is already shown stays.
  load.mockClear();
  await returnAfter(60_000);
  // With an error in the cache the lists don't count as complete, so there is no second attempt.
  expect(load).toHaveBeenCalledTimes(1);
  expect(result.current.error).toBe(offline.error);
  await unmount();
});
