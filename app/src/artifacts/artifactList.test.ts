/*
 * Tests the paged list against a mocked server that cuts its pages from a shared array. Changing
 * that array between requests imitates files that are made while the list is open. The tests check
 * which answers are dropped as late and when a failure shows.
 */
import { anArtifact } from '@wemblix/client/testing';

import { rpc } from '../server/procedureCall';
import { createArtifactList } from './artifactList';

jest.mock('../server/procedureCall', () => ({ rpc: jest.fn() }));
const ask = jest.mocked(rpc as (name: string, input: { cursor?: string }) => Promise<unknown>);

/** Pages of two files each; the cursor is the number of the first. */
const files = ['a', 'b', 'c', 'd', 'e'];
/**
 * `page(2)` holds c and d with the cursor "4"; `page(4)` holds e and no further cursor.
 */
const page = (start = 0) => ({
  items: files.slice(start, start + 2).map((id) => ({ ...anArtifact({ id }), versionCount: 1 })),
  nextCursor: start + 2 < files.length ? String(start + 2) : null,
});
const shown = (list: ReturnType<typeof createArtifactList>) =>
  list
    .getSnapshot()
    .items?.map(({ id }) => id)
    .join('');

beforeEach(() => {
  ask.mockReset();
  ask.mockImplementation(async (_name, { cursor }) => page(Number(cursor ?? 0)));
});

test('a refresh brings as many files as are shown, and what comes late is dropped', async () => {
  const list = createArtifactList();
  await list.refresh();
  await list.loadMore();
  expect(shown(list)).toBe('abcd');

  const late = list.loadMore();
  files.unshift('new');
  // The refresh makes the late page outdated. It reads two pages, new and a, then b and c, to
  // reach the four files shown before.
  await Promise.all([list.refresh(), late]);
  expect(shown(list)).toBe('newabc');
  expect(list.getSnapshot()).toMatchObject({ isLoadingMore: false, cursor: '4' });

  // The answer was given before the file was deleted.
  const older = list.refresh();
  list.remove('b');
  await older;
  expect(shown(list)).toBe('newac');
  // The array is shared, so the next test needs it without the added file.
  files.shift();
});

test('a failure is told as long as there is nothing to show', async () => {
  const list = createArtifactList();
  for (let times = 0; times < 2; times += 1) {
    ask.mockRejectedValueOnce(new Error(''));
    const loading = list.refresh();
    // A new attempt removes the old failure at once, before its answer is there.
    expect(list.getSnapshot().failure).toBeUndefined();
    await loading;
    expect(list.getSnapshot().failure).toBe('Could not load artifacts.');
  }
  await list.refresh();
  ask.mockRejectedValue(new Error('Offline'));
  await list.refresh();
  expect(list.getSnapshot().failure).toBeUndefined();
  // The failed refresh kept the items and their cursor, so there is still a next page to ask for.
  await list.loadMore();
  expect(list.getSnapshot()).toMatchObject({ hasMoreFailed: true, isLoadingMore: false });
  expect(shown(list)).toBe('ab');
});
