import { useInfiniteQuery } from '@tanstack/react-query';
import { mergeRoutineRunPages, routineHistoryPage } from '@wemblix/client/routines';
import type { RoutineHistory, RoutineRunCursor } from '@wemblix/schema/routines';
import { useIsFocused } from 'expo-router';
import { useState } from 'react';

import { useForegroundPoll } from '../platform/foregroundPoll';
import { queryClient, rpcQuery } from '../server/queryCache';

export const ROUTINE_RUNS_POLL_MS = 15_000;

/** All pages of a routine's history are kept in one place. */
const historyOf = (routineId: string, spaceId: string | undefined) => {
  const page = (cursor?: RoutineRunCursor | null) =>
    rpcQuery('routines/history', routineHistoryPage(routineId, cursor), spaceId);
  const { queryKey } = rpcQuery('routines/history', { routineId }, spaceId);
  return { queryKey, page };
};

/**
 * The runs of a routine, newest first: a few, and more on demand. What is shown is read anew every few
 * seconds while the screen is in front. Give it a key for each routine.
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
    },
    queryClient,
  );
  const { data, dataUpdatedAt, errorUpdatedAt } = history;
  // A refresh that is due must not end what the user has asked for.
  const refresh = () => history.refetch({ cancelRefetch: false });
  useForegroundPoll(refresh, ROUTINE_RUNS_POLL_MS, useIsFocused() && routineId !== '');
  return {
    runs: data && mergeRoutineRunPages(data.pages),
    failed: errorUpdatedAt > dataUpdatedAt,
    hasOlder: history.hasNextPage,
    loadingOlder: history.isFetchingNextPage,
    loadOlder: () => history.fetchNextPage(),
    retry: refresh,
  };
}
