/*
 * Runs the search hook against a mocked `rpc` to check its debounce and its loading and error
 * states. The first test drives the pause with fake timers, the second waits in real time.
 */
import { act, renderHook, waitFor } from '@testing-library/react-native';

import { rpc } from '../server/procedureCall';
import { useSearch } from './spaceSearch';

jest.mock('expo-router', () => ({ useIsFocused: () => true }));
jest.mock('../server/procedureCall');

test('debounces the query, and sends only the latest one', async () => {
  jest.useFakeTimers();
  const sent: string[] = [];
  // Fails for an aborted signal like a real request, so `sent` records only queries that were
  // still wanted.
  (rpc as jest.Mock).mockImplementation(async (_name, { q }, { signal }) => {
    if (signal.aborted) throw new Error('Aborted');
    sent.push(q);
    return { hits: [q] };
  });
  const { result, rerender, unmount } = await renderHook(
    ({ query }: { query: string }) => useSearch(query),
    { initialProps: { query: ' ' } },
  );
  // A query of spaces is trimmed to nothing, so no read starts and nothing is loading.
  expect(result.current).toMatchObject({ hits: [], loading: false });
  const type = async (query: string, pause: number) => {
    await rerender({ query });
    await act(() => jest.advanceTimersByTimeAsync(pause));
  };
  // Both pauses of 150 ms are shorter than the delay of 200 ms, so "t" and "te" are dropped. The
  // 250 ms after "tea " are enough, and the query is sent trimmed.
  await type('t', 150);
  await type('te', 150);
  expect(result.current).toMatchObject({ hits: [], loading: true });
  await type('tea ', 250);
  expect(result.current).toMatchObject({ hits: ['tea'], loading: false });
  expect(sent).toEqual(['tea']);
  await unmount();
  jest.useRealTimers();
});

test('replaces the error with "Searching…" during a retry', async () => {
  (rpc as jest.Mock).mockRejectedValue(new Error('Busy'));
  const { result, unmount } = await renderHook(() => useSearch('coffee'));
  await waitFor(() => expect(result.current).toMatchObject({ loading: false, error: 'Busy' }));
  // `void` keeps `act` from waiting for the whole retry, which would hide the loading state
  // checked next.
  await act(async () => void result.current.retry());
  await waitFor(() => expect(result.current).toMatchObject({ loading: true, error: undefined }));
  await waitFor(() => expect(result.current).toMatchObject({ loading: false, error: 'Busy' }));
  await unmount();
});
