import type { QueryKey } from '@tanstack/react-query';
import { uniquePages as uniqueItems } from '@wemblix/client/pages';
import { useState } from 'react';

import { shownSpaceId } from '../session/spaceSelection';
import { useBusyAction } from '../ui/busyAction';
import { queryClient, spaceQueryKey } from './queryCache';
import { useQueryRead } from './serverRead';

/** The highest limit that the server accepts. */
const MAX_LIMIT = 60;

interface Page<Item> {
  items: readonly Item[];
  nextCursor: string | null;
}

type FetchPage<Item> = (
  page: { cursor?: string; limit: number },
  options?: { signal: AbortSignal },
) => Promise<Page<Item>>;

interface PagedReadOptions {
  /** Not needed where the server decides on it. */
  pageSize?: number;
  /** The error text where the server gives none. */
  failure?: string;
}

/**
 * A list that the server returns in pages, read and refreshed as in `useServerRead`. A refresh fetches
 * as many items as are shown.
 */
export function usePagedRead<Item extends { id: string }>(
  name: QueryKey,
  fetchPage: FetchPage<Item>,
  { pageSize = 1, failure }: PagedReadOptions,
) {
  const [space] = useState(() => spaceQueryKey(shownSpaceId(), 'paged'));
  const queryKey = [...space, ...name];
  const current = () => queryClient.getQueryData<Page<Item>>(queryKey);

  const fetchShown = async ({ signal }: { signal: AbortSignal }): Promise<Page<Item>> => {
    const count = Math.max(pageSize, current()?.items.length ?? 0);
    const items: Item[] = [];
    let cursor: string | undefined;
    do {
      const limit = Math.min(count - items.length, MAX_LIMIT);
      const page = await fetchPage({ cursor, limit }, { signal });
      items.push(...page.items);
      cursor = page.nextCursor || undefined;
    } while (cursor && items.length < count);
    return { items: uniqueItems(items), nextCursor: cursor ?? null };
  };
  const list = useQueryRead({ queryKey, queryFn: fetchShown }, { failure });

  const adding = useBusyAction();
  const addPage = async (shown: Page<Item>, cursor: string) => {
    const page = await fetchPage({ cursor, limit: pageSize });
    // A refresh or a deletion since then may have changed what the next page is.
    if (current() !== shown) return;
    const items = uniqueItems([...shown.items, ...page.items]);
    list.change(() => ({ items, nextCursor: page.nextCursor }));
  };

  return {
    /** Undefined until the first page has arrived. */
    items: list.data?.items,
    error: list.error,
    cause: list.cause,
    reload: list.reload,
    remove: (id: string) =>
      list.change(({ items, ...page }) => ({
        ...page,
        items: items.filter((item) => item.id !== id),
      })),
    hasMore: !!list.data?.nextCursor,
    loadMore: () => {
      const shown = current();
      const cursor = shown?.nextCursor;
      if (cursor) void adding.run(() => addPage(shown, cursor), failure);
    },
    isLoadingMore: adding.busy,
    moreError: adding.error,
    dropMoreError: () => adding.setError(undefined),
  };
}

export type PagedRead<Item extends { id: string }> = ReturnType<typeof usePagedRead<Item>>;
