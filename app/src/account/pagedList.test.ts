/*
 * Tests the paged list hook with page requests that the test answers itself. The first test covers
 * double presses, records repeated across pages and an answer that arrives after the list was
 * started anew; the second covers a failed page that succeeds on the next try.
 */
import { act, renderHook, waitFor } from '@testing-library/react-native';

jest.mock('expo-router', () => ({ useIsFocused: () => true }));

import { usePagedList } from './pagedList';

interface Page {
  items: { id: string }[];
  nextCursor: string | null;
}
/**
 * One item per letter: `page('ab', 'next')` has the items a and b and a further page. A null
 * cursor marks the last page.
 */
const page = (ids: string, nextCursor: string | null = null): Page => ({
  items: [...ids].map((id) => ({ id })),
  nextCursor,
});

test('further pages add what is new, and none of an older version', async () => {
  // Requests in the order they were made, each left open until the test calls its `answer`.
  const asked: { cursor?: string; answer: (page: Page) => void }[] = [];
  const fetchPage = (cursor?: string) =>
    new Promise<Page>((answer) => void asked.push({ cursor, answer }));
  const { result, rerender } = await renderHook(
    ({ version }: { version: number }) =>
      usePagedList('list', fetchPage, { version, failure: 'Failed' }),
    { initialProps: { version: 1 } },
  );
  const ids = () => result.current.items?.map(({ id }) => id).join('');
  const answer = async (index: number, answered: Page) => {
    await waitFor(() => expect(asked[index]).toBeDefined());
    // The cache tells of it a moment later.
    await act(async () => {
      asked[index]!.answer(answered);
      await new Promise((resolve) => setTimeout(resolve, 5));
    });
  };

  await answer(0, page('ab', 'next'));
  await act(async () => {
    // The second call comes while the first is still loading and must not start a request: `asked`
    // ends up with two entries, for the first page and for `next`.
    result.current.more();
    result.current.more();
  });
  // Repeats b from the first page, which has to appear once: ab and bc give abc.
  await answer(1, page('bc', 'last'));
  expect([ids(), asked.map(({ cursor }) => cursor)]).toEqual(['abc', [undefined, 'next']]);

  await act(async () => result.current.more());
  await rerender({ version: 2 });
  // Request 2 was made for version 1 but is answered after version 2 began, so its items must not
  // show up. Request 3 is the new first page.
  await answer(2, page('late'));
  await answer(3, page('x'));
  expect(ids()).toBe('x');
  expect(result.current).toMatchObject({ hasMore: false, loadingMore: false });
});

test('a page that could not be loaded is no complaint once it has come', async () => {
  const fetchPage = jest.fn(async () => page('b'));
  // The first call gives a page with a successor, the second fails, and later ones fall back to
  // page b.
  fetchPage.mockResolvedValueOnce(page('a', 'next')).mockRejectedValueOnce(new Error('Busy'));
  const { result } = await renderHook(() =>
    usePagedList('other', fetchPage, { version: 1, failure: 'Failed' }),
  );
  await waitFor(() => expect(result.current.hasMore).toBe(true));
  await act(async () => result.current.more());
  await waitFor(() => expect(result.current.error).toBe('Busy'));
  await act(async () => result.current.more());
  await waitFor(() => expect(result.current.items).toEqual(page('ab').items));
  expect(result.current.error).toBeUndefined();
});
