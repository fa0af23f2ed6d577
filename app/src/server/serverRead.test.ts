import { act, renderHook, waitFor } from '@testing-library/react-native';

import { clearQueries } from './queryCache';
import { noteServerAnswer, noteServerUnreachable } from './reachability';
import { RpcHttpError } from './rpcHttpError';
import { useServerRead } from './serverRead';
import { type Retriable, useServerReturn } from './serverReturn';

jest.mock('expo-router', () => ({ useIsFocused: () => true }));

afterEach(clearQueries);

test('what could not be loaded is loaded when the server is back, and a later failure keeps it', async () => {
  const load = jest.fn(async () => 'loaded');
  load.mockImplementationOnce(async () => {
    noteServerUnreachable();
    throw new Error('Could not reach the server');
  });
  const { result, unmount } = await renderHook(() => useServerRead(['text'], load));
  await waitFor(() => expect(result.current.error).toBe('Could not reach the server'));
  expect(load).toHaveBeenCalledTimes(1);

  await act(async () => noteServerAnswer(200));
  await waitFor(() => expect(result.current.data).toBe('loaded'));
  expect(result.current.error).toBeUndefined();

  load.mockRejectedValueOnce(new Error('Busy'));
  await act(() => result.current.reload());
  await waitFor(() => expect(result.current).toMatchObject({ data: 'loaded', error: 'Busy' }));
  await unmount();
});

test('a response that predates a change is dropped, and its request is sent again', async () => {
  const answers: ((text: string) => void)[] = [];
  const { result, unmount } = await renderHook(() =>
    useServerRead(['text'], () => new Promise<string>((resolve) => answers.push(resolve))),
  );
  await waitFor(() => expect(answers).toHaveLength(1));
  answers[0]!('first');
  await waitFor(() => expect(result.current.data).toBe('first'));
  await act(async () => void result.current.reload());
  await waitFor(() => expect(answers).toHaveLength(2));
  await act(async () => result.current.change((text) => `${text}, changed`));
  answers[1]!('late');
  await waitFor(() => expect(answers).toHaveLength(3));
  expect(result.current.data).toBe('first, changed');
  answers[2]!('newest');
  await waitFor(() => expect(result.current.data).toBe('newest'));
  await unmount();
});

test('another key is another read, with its own data and error', async () => {
  let respondLate = () => {};
  const load = jest.fn(async (id: string) => {
    if (id === 'b') throw new Error('Busy');
    if (id === 'slow') await new Promise<void>((resolve) => (respondLate = resolve));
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
  expect(result.current.data).toBeUndefined();
  await waitFor(() => expect(result.current.error).toBe('Busy'));
  await act(async () => respondLate());
  expect(result.current.error).toBe('Busy');
  await rerender({ id: 'a' });
  expect(result.current).toMatchObject({ data: 'loaded a', error: undefined });
  await waitFor(() => expect(load).toHaveBeenCalledTimes(4));
  await unmount();
});

test('what was read stands there at once the next time, unless it is not to be kept', async () => {
  const reads = (isKept: boolean, answer: Promise<string>) =>
    renderHook(() => useServerRead(['text', isKept], () => answer, { isKept }));
  for (const isKept of [true, false]) {
    const first = await reads(isKept, Promise.resolve('known'));
    await waitFor(() => expect(first.result.current.data).toBe('known'));
    await first.unmount();
    await act(() => new Promise((resolve) => setTimeout(resolve, 5)));
    const second = await reads(isKept, new Promise(() => {}));
    expect(second.result.current.data).toBe(isKept ? 'known' : undefined);
    await second.unmount();
  }
});

test('a failure is over once somebody else has read the same', async () => {
  const load = jest.fn(async () => 'known');
  load.mockRejectedValueOnce(new Error('Busy'));
  const first = await renderHook(() => useServerRead(['text'], load));
  await waitFor(() => expect(first.result.current.error).toBe('Busy'));
  const second = await renderHook(() => useServerRead(['text'], load));
  await waitFor(() => expect(first.result.current.data).toBe('known'));
  expect(first.result.current.error).toBeUndefined();
  await first.unmount();
  await second.unmount();
});

test('a server that fails is asked again, one that refuses is not', async () => {
  jest.useFakeTimers();
  for (const [status, asked] of [
    [500, 3],
    [404, 1],
  ] as const) {
    const load = jest.fn(async () => 'loaded');
    for (let time = 0; time < 2; time += 1)
      load.mockRejectedValueOnce(new RpcHttpError('Not now', status));
    const { result, unmount } = await renderHook(() => useServerRead(['text', status], load));
    await act(() => jest.advanceTimersByTimeAsync(4000));
    expect(result.current.error).toBe('Not now');
    expect(load).toHaveBeenCalledTimes(1);
    await act(() => jest.advanceTimersByTimeAsync(12_000));
    expect(load).toHaveBeenCalledTimes(asked);
    expect(result.current.error).toBe(status === 500 ? undefined : 'Not now');
    await unmount();
  }
  jest.useRealTimers();
});

test('whoever keeps what was read in another way is told once for each failure, and may take their time', async () => {
  jest.useFakeTimers();
  const tell = jest.fn();
  const { rerender, unmount } = await renderHook(
    ({ failed }: { failed?: Retriable }) => useServerReturn(tell, failed),
    { initialProps: { failed: { retryMs: 10_000 } } },
  );
  await act(() => jest.advanceTimersByTimeAsync(60_000));
  expect(tell).toHaveBeenCalledTimes(1);
  await rerender({ failed: { retryMs: 10_000 } });
  await act(() => jest.advanceTimersByTimeAsync(12_000));
  expect(tell).toHaveBeenCalledTimes(2);
  await unmount();
  jest.useRealTimers();
});
