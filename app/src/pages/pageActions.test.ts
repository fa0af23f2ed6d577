/** @jest-environment node */
import { act, renderHook, waitFor } from '@testing-library/react-native';

import { rpc } from '../server/procedureCall';
import { signedInServer } from '../server/testing/realServer';
import { usePageActions } from './pageActions';

// The delete action asks for confirmation first and stops on a refusal, so the mock agrees at
// once.
jest.mock('../platform/alerts', () => ({
  confirmInAlert: async () => true,
  getLatestAnswer: () => undefined,
}));

// The first fault must leave no error text, the second must show the one for pinning. The list has
// to be refreshed in both cases.
test.each([
  ['cutAfter' as const, undefined],
  [{ status: 403 }, 'Could not pin the page.'],
])('refreshes the list after a change that fails with %j', async (fault, problem) => {
  const server = await signedInServer();
  const listed = async () => (await rpc('pages/list', { botId: 'bot-mira' })).items;
  // Starts from a page that isn't pinned, so the action sends `pinned: true`.
  const page = (await listed()).find(({ pinned }) => !pinned)!;
  const refresh = jest.fn(listed);
  const { result } = await renderHook(() => usePageActions(refresh, jest.fn()));

  server.failNext('pages/pin', fault);
  await act(() => result.current.run('pin', page));
  await waitFor(() => expect(refresh).toHaveBeenCalled());
  // The refresh isn't awaited by the action. Its own request has to end before the server stops.
  await act(() => refresh.mock.results[0]!.value);
  expect(result.current.problem).toBe(problem);
  await server.stop();
});

test('removes a deleted page from the list even if it cannot be refreshed', async () => {
  const server = await signedInServer();
  const [page] = (await rpc('pages/list', { botId: 'bot-mira' })).items;
  const drop = jest.fn();
  // Resolves to undefined after its error, so the refresh brings no new list and only `drop` can
  // remove the page.
  const offline = async () => Promise.reject(new Error('Offline')).catch(() => {});
  const { result } = await renderHook(() => usePageActions(offline, drop));
  await act(() => result.current.run('delete', page!));
  await waitFor(() => expect(drop).toHaveBeenCalledWith(page!.id));
  await server.stop();
});
