/*
 * Checks how a paged list loads, refreshes, deletes and recovers from errors, against a fake
 * server held in memory. `stored` is the server's data; a page is cut from it when the request
 * begins, and the answer then waits for `send`, which a test can delay or reject once. Tests
 * render the hook through `renderList` and act through `run`, which starts actions and gives their
 * answers time to arrive. The query cache outlives a test, so it is cleared afterwards; otherwise
 * the next test would start with loaded items.
 */
import { act, renderHook } from '@testing-library/react-native';

import { usePagedRead } from './pagedRead';
import { clearQueries } from './queryCache';

jest.mock('expo-router', () => ({ useIsFocused: () => true }));

/** The server's items, whose cursors are offsets. */
let stored: string[];
const send = jest.fn(async (response: unknown) => response);
/**
 * With 6 items stored, cursor '2' and limit 2 give the third and fourth item and the next cursor
 * '4'. A page that reaches the end has the cursor null.
 */
const fetchPage = jest.fn(async ({ cursor = '0', limit }: { cursor?: string; limit: number }) => {
  const end = Number(cursor) + limit;
  const items = stored.slice(Number(cursor), end).map((id) => ({ id }));
  await send(items);
  return { items, nextCursor: end < stored.length ? String(end) : null };
});
const requests = () => fetchPage.mock.calls.map(([page]) => page);

/** Delays a response until the returned function is called. */
function holdResponse(): () => void {
  let release = () => {};
  const released = new Promise<void>((resolve) => {
    release = resolve;
  });
  // Resolving without a value is enough, as `fetchPage` ignores what `send` returns.
  send.mockReturnValueOnce(released);
  return release;
}

const flushResponses = () => act(() => new Promise((resolve) => setTimeout(resolve, 5)));

async function renderList(pageSize: number) {
  const { result } = await renderHook(() =>
    usePagedRead(['letters'], fetchPage, { pageSize, failure: 'Failed' }),
  );
  await flushResponses();
  return {
    list: () => result.current,
    ids: () => result.current.items?.map(({ id }) => id).join(''),
    async run(...actions: (() => unknown)[]) {
      await act(async () => {
        // Not awaited, so that actions overlap and a held response does not block the test.
        for (const action of actions) void action();
      });
      await flushResponses();
    },
  };
}

beforeEach(() => {
  stored = [...'abcdef'];
  fetchPage.mockClear();
});
afterEach(clearQueries);

test('refetches as many items as are loaded, in as few requests as possible', async () => {
  stored = Array.from({ length: 85 }, (_, index) => `${index}`);
  const { list, run } = await renderList(30);
  await run(list().loadMore, list().loadMore);
  expect(list()).toMatchObject({ hasMore: true, isLoadingMore: false });
  await run(list().loadMore);
  expect(requests()).toEqual([
    { limit: 30 },
    { limit: 30, cursor: '30' },
    { limit: 30, cursor: '60' },
  ]);
  expect(list().hasMore).toBe(false);
  await run(list().reload);
  // The 85 loaded items exceed the limit of 60, so the refresh asks for 60 and then for the
  // remaining 25.
  expect(requests().slice(3)).toEqual([{ limit: 60 }, { limit: 25, cursor: '60' }]);
  expect(list().items).toHaveLength(85);
});

test('lists an item only once if it has moved to the next page', async () => {
  const { list, ids, run } = await renderList(2);
  stored.unshift('new');
  // Cursor 2 now gives b and c instead of c and d, and b is already listed.
  await run(list().loadMore);
  expect(ids()).toBe('abc');
  await run(list().reload);
  expect(ids()).toBe('newab');
});

test('replaces a response from before a refresh or a deletion', async () => {
  const { list, ids, run } = await renderList(2);
  const sendOldPage = holdResponse();
  await run(list().loadMore);
  stored = [...'xyzabc'];
  await run(list().reload);
  // The held page has c and d, but the list has been replaced by x and y. The page is dropped and
  // cursor 2 is read again, which gives z and a.
  await run(sendOldPage);
  expect(ids()).toBe('xyza');

  for (const [newest, request, deleted] of [
    ['1', list().reload, 'x'],
    ['2', list().loadMore, 'y'],
  ] as const) {
    // The last loaded item is now on the next page.
    stored.unshift(newest);
    const sendOldResponse = holdResponse();
    await run(request);
    stored = stored.filter((id) => id !== deleted);
    await run(() => list().remove(deleted));
    expect(ids()).not.toContain(deleted);
    // The refresh was answered, or the list to extend was read, before the deletion. Using either
    // as it is would bring the item back.
    await run(sendOldResponse);
    expect(ids()).not.toContain(deleted);
  }
});

test('keeps the items after an error, and clears the error after a successful retry', async () => {
  send.mockRejectedValueOnce(new Error(''));
  const { list, ids, run } = await renderList(2);
  expect(list()).toMatchObject({ items: undefined, error: 'Failed' });
  await run(list().reload);
  expect(list().error).toBeUndefined();

  for (const [request, field] of [
    [list().reload, 'error'],
    [list().loadMore, 'moreError'],
  ] as const) {
    send.mockRejectedValueOnce(new Error('Busy'));
    await run(request);
    expect([ids(), list()[field]]).toEqual(['ab', 'Busy']);
    await run(request);
    expect(list()[field]).toBeUndefined();
  }
  expect(ids()).toBe('abcd');
});
