import { useInfiniteQuery } from '@tanstack/react-query';
import { errorText } from '@wemblix/client/server';
import { useEffect, useEffectEvent, useState } from 'react';

import { accountQueryKey, queryClient } from '../server/queryCache';
import { useReading } from '../server/serverRead';

interface Page<Item> {
  items: Item[];
  nextCursor: string | null;
}

export interface PagedList<Item> {
  /** Absent until the first page has arrived. */
  items: Item[] | undefined;
  hasMore: boolean;
  loadingMore: boolean;
  error: string | undefined;
  reload: () => void;
  more: () => void;
}

interface PagedListOptions {
  /** Each new one reads the list anew. */
  version: number;
  failure: string;
}

/** A list that the server gives page by page. `fetchPage` of the first drawing stays. */
export function usePagedList<Item extends { id: string }>(
  name: string,
  fetchPage: (cursor?: string) => Promise<Page<Item>>,
  { version, failure }: PagedListOptions,
): PagedList<Item> {
  const [query] = useState(() => ({
    queryKey: accountQueryKey(name),
    queryFn: ({ pageParam }: { pageParam?: string }) => fetchPage(pageParam),
    initialPageParam: undefined,
    getNextPageParam: ({ nextCursor }: Page<Item>) => nextCursor ?? undefined,
    enabled: false,
  }));
  const list = useInfiniteQuery(query, queryClient);
  const { error, reload } = useReading(
    { queryKey: query.queryKey, data: list.data },
    () => list.refetch({ throwOnError: true }),
    { failure },
  );

  const [firstVersion] = useState(version);
  const readAnew = useEffectEvent(() => void reload());
  useEffect(() => {
    if (version !== firstVersion) readAnew();
  }, [version, firstVersion]);

  const moreError = list.isFetchNextPageError ? errorText(list.error, failure) : undefined;
  return {
    items: list.data && joined(list.data.pages),
    hasMore: list.hasNextPage,
    loadingMore: list.isFetchingNextPage,
    error: error ?? moreError,
    reload: () => void reload(),
    more: () => void list.fetchNextPage({ cancelRefetch: false }),
  };
}

/** What has moved between two requests can come twice; the newer record stays, in the older place. */
function joined<Item extends { id: string }>(pages: readonly Page<Item>[]): Item[] {
  const byId = new Map<string, Item>();
  for (const { items } of pages) for (const item of items) byId.set(item.id, item);
  return [...byId.values()];
}
