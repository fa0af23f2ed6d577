import { useQuery } from '@tanstack/react-query';
import { useEffect, useSyncExternalStore } from 'react';

import { accountQueryKey, queryClient } from '../server/queryCache';
import { currentApiBase, subscribeApiBase } from '../session/serverAddress';
import { currentSessionGeneration, subscribeSessionGeneration } from '../session/sessionToken';
import {
  type ArchivedChatCounts,
  archivedChatCounts,
  loadAllArchivedChats,
  onArchivedChatsChanged,
} from './archivedChats';

const NONE: ArchivedChatCounts = { bots: 0, groups: 0 };

function archivedCountsQuery() {
  const queryKey = accountQueryKey('archivedCounts');
  return {
    queryKey,
    async queryFn({ signal }: { signal: AbortSignal }) {
      const known = queryClient.getQueryData<ArchivedChatCounts>(queryKey) ?? NONE;
      return archivedChatCounts(known, await loadAllArchivedChats(signal));
    },
  };
}

/**
 * How many chats of all spaces are archived. It takes two requests a space to know: whoever shows the
 * number shares it.
 */
export function useArchivedCount(enabled: boolean): number {
  'use no memo'; // The query is another one after a change of server or session.
  useSyncExternalStore(subscribeApiBase, currentApiBase);
  useSyncExternalStore(subscribeSessionGeneration, currentSessionGeneration);
  const { data = NONE } = useQuery({ ...archivedCountsQuery(), enabled }, queryClient);
  useEffect(
    () =>
      onArchivedChatsChanged(() => {
        const { queryKey } = archivedCountsQuery();
        void queryClient.invalidateQueries({ queryKey });
      }),
    [],
  );
  return data.bots + data.groups;
}
