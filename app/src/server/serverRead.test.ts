/*
 * Renders the read hooks with fake loaders and checks when they fetch, what they show meanwhile,
 * and when an error appears or goes away. Loaders that resolve on demand let a test choose the
 * order of responses, and fake timers step through the retry delays. The tests share one query
 * cache and the app's reachability state, so the cache is cleared after each test. Fake timers are
 * switched on inside the tests that need them and off again at their end.
 */
import { act, renderHook, waitFor } from '@testing-library/react-native';
import { AppState, type AppStateStatus } from 'react-native';

import { selectSpace } from '../session/spaceSelection';
import { clearQueries } from './queryCache';
import { noteServerAnswer, noteServerUnreachable } from './reachability';
import { RpcHttpError } from './rpcHttpError';
import { useServerRead } from './serverRead';
import { type Retriable, useServerReturn } from './serverReturn';

jest.mock('expo-router', () => ({ useIsFocused: () => true }));

// Several tests use the key `text` and would otherwise start with data cached by an earlier one.
afterEach(clearQueries);

test('retries when the server is reachable again, and keeps the data after a later error', async () => {
  const load = jest.fn(async () => 'loaded');
  // The failure also marks the server as unreachable, so that the answer noted later counts as its
  // return and triggers the refetch.
  load.mockImplementationOnce(async () => {
    noteServerUnreachable();
    throw new Error('Could not reach the server');
  });
  const { result, unmount } = await renderHook(() => useServerRead(['text'], load));
  // Nothing is cached yet, so the error isn't held back for a second attempt.
  await waitFor(() => expect(result.current.error).toBe('Could not reach the server'));
  expect(load).toHaveBeenCalledTimes(1);

  await act(async () => noteServerAnswer(200));
  await waitFor(() => expect(result.current.data).toBe('loaded'));
  expect(result.current.error).toBeUndefined();

  // A reload by the screen isn't automatic, so its error shows at once, next to the cached data.
  load.mockRejectedValueOnce(new Error('Busy'));
  await act(() => result.current.reload());
  await waitFor(() => expect(result.current).toMatchObject({ data: 'loaded', error: 'Busy' }));
  await unmount();
});

test('ignores a response from before a change, and refetches', async () => {
  // Each request leaves its resolver here, so the test decides when and in which order the
  // responses arrive.
  const responses: ((text: string) => void)[] = [];
  const { result, unmount } = await renderHook(() =>
    useServerRead(['text'], () => new Promise<string>((resolve) => responses.push(resolve))),
  );
  await waitFor(() => expect(responses).toHaveLength(1));
  responses[0]!('first');
  await waitFor(() => expect(result.current.data).toBe('first'));
  await act(async () => void result.current.reload());
  await waitFor(() => expect(responses).toHaveLength(2));
  // The second request is still pending, so `change` cancels it, updates the cache and starts a
  // third one.
  await act(async () => result.current.change((text) => `${text}, changed`));
  await waitFor(() => expect(result.current.data).toBe('first, changed'));
  // This answers the cancelled request. Its text must not replace the changed data.
  responses[1]!('outdated');
  await waitFor(() => expect(responses).toHaveLength(3));
  expect(result.current.data).toBe('first, changed');
  responses[2]!('newest');
  await waitFor(() => expect(result.current.data).toBe('newest'));
  await unmount();
});

test('each key has its own data and error', async () => {
  // Holds the resolver of the slow request, which is answered only after the key has moved on.
  let respond = () => {};
  const load = jest.fn(async (id: string) => {
    if (id === 'b') throw new Error('Busy');
    if (id === 'slow') await new Promise<void>((resolve) => (respond = resolve));
    return `loaded ${id}`;
  });
  const { result, rerender, unmount } = await renderHook(
    ({ id }: { id: string }) =>
      useServerRead(['item', id], () => load(id), { enabled: id !== 'unknown' }),
    { initialProps: { id: 'unknown' } },
  );
  expect(load).not.toHaveBeenCalled();
  await rerender({ id: 'a' });
  await waitFor(() => expect(result.current.data).toBe('loaded a'));
  await rerender({ id: 'slow' });
  await waitFor(() => expect(load).toHaveBeenCalledTimes(2));
  await rerender({ id: 'b' });
  // Data of the previous keys must not show under the new one, not even until its request ends.
  expect(result.current.data).toBeUndefined();
  await waitFor(() => expect(result.current.error).toBe('Busy'));
  // The late response belongs to the key `slow`, so the error of `b` stays.
  await act(async () => respond());
  expect(result.current.error).toBe('Busy');
  await rerender({ id: 'a' });
  expect(result.current).toMatchObject({ data: 'loaded a', error: undefined });
  // The requests are a, slow, b and a again: cached data is shown at once, but still refetched.
  await waitFor(() => expect(load).toHaveBeenCalledTimes(4));
  await unmount();
});

test('belongs to the space in which the screen was opened', async () => {
  // Both screens use the same key, so only the space can keep their data apart.
  const openScreen = (response: Promise<string>) =>
    renderHook(() => useServerRead(['bots'], () => response));
  await selectSpace('home');
  const home = await openScreen(Promise.resolve('bots of home'));
  await waitFor(() => expect(home.result.current.data).toBe('bots of home'));

  await selectSpace('studio');
  // This request never ends, so any data shown here would have to come from the cache of the other
  // space.
  const studio = await openScreen(new Promise(() => {}));
  expect(studio.result.current.data).toBeUndefined();
  await home.unmount();
  await studio.unmount();
});

test('returns cached data at once, unless `isKept` is false', async () => {
  // `isKept` is part of the key, so that the second round can't find the data of the first.
  const renderRead = (isKept: boolean, response: Promise<string>) =>
    renderHook(() => useServerRead(['text', isKept], () => response, { isKept }));
  for (const isKept of [true, false]) {
    const first = await renderRead(isKept, Promise.resolve('cached'));
    await waitFor(() => expect(first.result.current.data).toBe('cached'));
    await first.unmount();
    // With a `gcTime` of 0, the cache drops unused data in a timer after the unmount, so the test
    // has to let timers run.
    await act(() => new Promise((resolve) => setTimeout(resolve, 5)));
    const second = await renderRead(isKept, new Promise(() => {}));
    expect(second.result.current.data).toBe(isKept ? 'cached' : undefined);
    await second.unmount();
  }
});

test('clears the error when another component fetches the same data', async () => {
  const load = jest.fn(async () => 'loaded');
  load.mockRejectedValueOnce(new Error('Busy'));
  const first = await renderHook(() => useServerRead(['text'], load));
  await waitFor(() => expect(first.result.current.error).toBe('Busy'));
  const second = await renderHook(() => useServerRead(['text'], load));
  // The error is stored per component. The first one hides its own because the shared data is no
  // longer what was cached when the request failed.
  await waitFor(() => expect(first.result.current.data).toBe('loaded'));
  expect(first.result.current.error).toBeUndefined();
  await first.unmount();
  await second.unmount();
});

test('retries server errors, but not rejected requests', async () => {
  jest.useFakeTimers();
  // After a 500, the delay starts at about 5 s and doubles, so the retries come at about 5 s and
  // 15 s, within the 4 + 12 s below. The third request succeeds. A 404 isn't repeated, so its
  // error stays.
  for (const [status, requests] of [
    [500, 3],
    [404, 1],
  ] as const) {
    const load = jest.fn(async () => 'loaded');
    for (let attempt = 0; attempt < 2; attempt += 1)
      load.mockRejectedValueOnce(new RpcHttpError('Not now', status));
    const { result, unmount } = await renderHook(() => useServerRead(['text', status], load));
    await act(() => jest.advanceTimersByTimeAsync(4000));
    expect(result.current.error).toBe('Not now');
    expect(load).toHaveBeenCalledTimes(1);
    await act(() => jest.advanceTimersByTimeAsync(12_000));
    expect(load).toHaveBeenCalledTimes(requests);
    expect(result.current.error).toBe(status === 500 ? undefined : 'Not now');
    await unmount();
  }
  jest.useRealTimers();
});

test('refetches when the app returns, and shows an error only if a second attempt fails', async () => {
  jest.useFakeTimers();
  const listeners = new Set<(state: AppStateStatus) => void>();
  jest.spyOn(AppState, 'addEventListener').mockImplementation((_, listener) => {
    listeners.add(listener);
    return { remove: () => listeners.delete(listener) } as never;
  });
  const setAppState = (state: AppStateStatus) =>
    act(async () => {
      AppState.currentState = state;
      // Loops over a copy, since a listener may be removed or added while the others are called.
      for (const listener of [...listeners]) listener(state);
    });
  const comeBack = async () => {
    await setAppState('background');
    await setAppState('active');
  };
  const load = jest.fn(async () => 'first');
  const failOffline = async () => {
    noteServerUnreachable();
    throw new Error('Could not reach the server');
  };
  let respond = (_: string) => {};
  // The first request stays open during the return to the app, while there is neither data nor an
  // error.
  load.mockReturnValueOnce(new Promise((resolve) => (respond = resolve)));
  const { result, unmount } = await renderHook(() => useServerRead(['text'], load));
  await comeBack();
  // The first request isn't restarted.
  expect(load).toHaveBeenCalledTimes(1);
  await act(async () => respond('first'));

  // The refetch on return fails, and the second attempt 3 s later succeeds.
  load.mockImplementationOnce(failOffline).mockResolvedValueOnce('second');
  await comeBack();
  expect(load).toHaveBeenCalledTimes(2);
  // At 2900 ms the second attempt is still ahead, so the error is hidden. 200 ms later it has run
  // and brought new data.
  await act(() => jest.advanceTimersByTimeAsync(2900));
  expect(result.current).toMatchObject({ data: 'first', error: undefined });
  await act(() => jest.advanceTimersByTimeAsync(200));
  expect(result.current).toMatchObject({ data: 'second', error: undefined });

  load.mockImplementation(failOffline);
  await comeBack();
  // Time in the background doesn't count.
  await setAppState('background');
  await act(() => jest.advanceTimersByTimeAsync(60_000));
  await setAppState('active');
  expect(result.current.error).toBeUndefined();
  // The return has started another request and a new wait of 3 s. The second attempt isn't
  // automatic, so its failure is shown.
  await act(() => jest.advanceTimersByTimeAsync(3100));
  expect(result.current).toMatchObject({ data: 'second', error: 'Could not reach the server' });
  await unmount();
  jest.useRealTimers();
});

test('`useServerReturn` calls back once for each error', async () => {
  jest.useFakeTimers();
  const onReturn = jest.fn();
  const { rerender, unmount } = await renderHook(
    ({ failed }: { failed?: Retriable }) => useServerReturn(onReturn, failed),
    { initialProps: { failed: { retryMs: 10_000 } } },
  );
  await act(() => jest.advanceTimersByTimeAsync(60_000));
  expect(onReturn).toHaveBeenCalledTimes(1);
  // The delay is the same, but the object is new. The effect compares identity, so it counts as
  // another error and starts a new timer.
  await rerender({ failed: { retryMs: 10_000 } });
  await act(() => jest.advanceTimersByTimeAsync(12_000));
  expect(onReturn).toHaveBeenCalledTimes(2);
  await unmount();
  jest.useRealTimers();
});
