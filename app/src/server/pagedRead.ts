import type { QueryKey } from '@tanstack/react-query';
import { uniqueItems } from '@wemblix/client/state';

import { NO_ALERT, useTask } from '../ui/busyAction';
import { useOfflineError } from '../ui/offlineError';
import { queryClient } from './queryCache';
import { useOpenedSpaceKey, useQueryRead } from './serverRead';

/** Limit of the server. */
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
  /** Omit it if the server determines the page size. */
  pageSize?: number;
  /** Error text if the server returns none. */
  failure?: string;
}

/** Like `useServerRead`, for a list with pages. A refresh fetches as many items as are loaded. */
export function usePagedRead<Item extends { id: string }>(
  key: QueryKey,
  fetchPage: FetchPage<Item>,
  { pageSize = 1, failure }: PagedReadOptions,
) {
  const queryKey = useOpenedSpaceKey('paged', ...key);
  const cachedPage = () => queryClient.getQueryData<Page<Item>>(queryKey);

  const fetchShown = async ({ signal }: { signal: AbortSignal }): Promise<Page<Item>> => {
    const count = Math.max(pageSize, cachedPage()?.items.length ?? 0);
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

  const adding = useTask();
  useOfflineError(adding.error, () => adding.setError(undefined));
  const addPage = async (): Promise<void> => {
    const shown = cachedPage();
    const cursor = shown?.nextCursor;
    if (!cursor) return;
    const page = await fetchPage({ cursor, limit: pageSize });
    // A refresh or a deletion may have changed which page is next.
    if (cachedPage() !== shown) return addPage();
    const items = uniqueItems([...shown.items, ...page.items]);
    list.change(() => ({ items, nextCursor: page.nextCursor }));
  };

  return {
    /** Undefined until the first page has loaded. */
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
      if (cachedPage()?.nextCursor) void adding.run(addPage, failure, NO_ALERT);
    },
    isLoadingMore: adding.busy,
    moreError: adding.error,
    dropMoreError: () => adding.setError(undefined),
  };
}

export type PagedRead<Item extends { id: string }> = ReturnType<typeof usePagedRead<Item>>;
