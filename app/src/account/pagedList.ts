import { errorText } from '@wemblix/client/server';
import { createObservableStore } from '@wemblix/client/state';
import { useEffect, useState, useSyncExternalStore } from 'react';

import { isContextCurrent } from '../server/requestContext';
import { captureRequestScope } from '../session/requestScope';

interface Page<Item> {
  items: Item[];
  nextCursor: string | null;
}

interface ListState<Item> {
  /** Absent until the first page has arrived. */
  items?: Item[];
  nextCursor: string | null;
  loadingMore: boolean;
  error?: string;
}

type FetchPage<Item> = (cursor?: string) => Promise<Page<Item>>;

function createPagedList<Item extends { id: string }>(fetchPage: FetchPage<Item>) {
  const store = createObservableStore<ListState<Item>>({ nextCursor: null, loadingMore: false });
  const change = (changes: Partial<ListState<Item>>) =>
    store.update((state) => ({ ...state, ...changes }));
  let reloads = 0;

  /** Gives what arrives to `keep`, unless the list was loaded anew meanwhile. */
  const load = async (
    cursor: string | undefined,
    failure: string,
    keep: (page: Page<Item>) => void,
  ) => {
    const reload = reloads;
    const session = captureRequestScope();
    const isWanted = () => reload === reloads && isContextCurrent(session);
    try {
      const page = await fetchPage(cursor);
      if (isWanted()) keep(page);
    } catch (error) {
      if (isWanted()) change({ error: errorText(error, failure) });
    }
    if (isWanted()) change({ loadingMore: false });
  };

  return {
    subscribe: store.subscribe,
    getSnapshot: store.getSnapshot,
    reload(failure: string): Promise<void> {
      reloads += 1;
      change({ error: undefined, loadingMore: false });
      return load(undefined, failure, change);
    },
    async more(failure: string): Promise<void> {
      const { nextCursor, loadingMore } = store.getSnapshot();
      if (nextCursor === null || loadingMore) return;
      change({ loadingMore: true });
      await load(nextCursor, failure, (page) =>
        store.update(({ items = [], ...state }) => ({
          ...state,
          nextCursor: page.nextCursor,
          items: joined(items, page.items),
        })),
      );
    },
  };
}

/** What has moved between two requests can come twice; the newer record stays, in the older place. */
function joined<Item extends { id: string }>(items: Item[], more: Item[]): Item[] {
  const byId = new Map(items.map((item) => [item.id, item]));
  for (const item of more) byId.set(item.id, item);
  return [...byId.values()];
}

export interface PagedList<Item> {
  items: Item[] | undefined;
  hasMore: boolean;
  loadingMore: boolean;
  error: string | undefined;
  reload: () => void;
  more: () => void;
}

/**
 * A list that the server gives page by page: loaded anew with each new version. `fetchPage` of the first
 * drawing stays.
 */
export function usePagedList<Item extends { id: string }>(
  fetchPage: FetchPage<Item>,
  version: number,
  failure: string,
): PagedList<Item> {
  const [list] = useState(() => createPagedList(fetchPage));
  const { items, nextCursor, loadingMore, error } = useSyncExternalStore(
    list.subscribe,
    list.getSnapshot,
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new version is what reloads.
  useEffect(() => void list.reload(failure), [list, version, failure]);
  return {
    items,
    hasMore: nextCursor !== null,
    loadingMore,
    error,
    reload: () => void list.reload(failure),
    more: () => void list.more(failure),
  };
}
