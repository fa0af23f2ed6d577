import { type QueryKey, useInfiniteQuery } from '@tanstack/react-query';
import { mergeRoutineRunPages, routineHistoryPage } from '@wemblix/client/routines';
import { isServerUnreachable } from '@wemblix/client/server';
import type { RoutineHistory, RoutineRunCursor } from '@wemblix/schema/routines';
import { useIsFocused } from 'expo-router';
import { useState } from 'react';

import { useForegroundPoll } from '../platform/foregroundPoll';
import { queryClient, rpcQuery } from '../server/queryCache';
import { SECOND_ATTEMPT_MS } from '../server/serverRead';
import { useServerReturn } from '../server/serverReturn';

export const ROUTINE_RUNS_POLL_MS = 15_000;

/** Query for the run history, which caches all pages under one key. */
const historyOf = (routineId: string, spaceId: string | undefined) => {
  const page = (cursor?: RoutineRunCursor | null) =>
    rpcQuery('routines/history', routineHistoryPage(routineId, cursor), spaceId);
  const { queryKey } = rpcQuery('routines/history', { routineId }, spaceId);
  return { queryKey, page };
};

/** False for the first page and for older ones, whose errors are shown at once. */
function isRefetch(queryKey: QueryKey): boolean {
  const state = queryClient.getQueryState(queryKey);
  return state?.data !== undefined && !state.fetchMeta;
}

/**
 * Run history of a routine, newest first, with pagination. Loaded pages are refetched periodically
 * while the screen is focused. Use the routine's id as `key` of the component.
 */
export function useRoutineRuns(routineId: string, spaceId: string | undefined) {
  const [{ queryKey, page }] = useState(() => historyOf(routineId, spaceId));
  const history = useInfiniteQuery(
    {
      queryKey,
      queryFn: ({ pageParam, signal }): Promise<RoutineHistory> =>
        page(pageParam).queryFn({ signal }),
      initialPageParam: null as RoutineRunCursor | null,
      getNextPageParam: ({ nextCursor }) => nextCursor,
      enabled: false,
      retry: (failures, error) =>
        failures === 0 && isServerUnreachable(error) && isRefetch(queryKey),
      retryDelay: SECOND_ATTEMPT_MS,
    },
    queryClient,
  );
  const { data, dataUpdatedAt, errorUpdatedAt } = history;
  // A periodic refetch must not cancel loading the next page.
  const refresh = () => history.refetch({ cancelRefetch: false });
  useForegroundPoll(refresh, ROUTINE_RUNS_POLL_MS, useIsFocused() && routineId !== '');
  useServerReturn(() => {
    if (routineId) void refresh();
  });
  return {
    runs: data && mergeRoutineRunPages(data.pages),
    failed: errorUpdatedAt > dataUpdatedAt,
    hasOlder: history.hasNextPage,
    loadingOlder: history.isFetchingNextPage,
    loadOlder: () => history.fetchNextPage(),
    retry: refresh,
  };
}
