import { useQuery } from '@tanstack/react-query';
import { abortableDelay, isServerUnreachable } from '@wemblix/client/server';
import type { Bot } from '@wemblix/schema/bots';
import { useEffect, useState } from 'react';

import { useAppForeground } from '../platform/appForeground';
import { accountQueryKey, queryClient } from '../server/queryCache';
import { SECOND_ATTEMPT_MS, useAccountQuery } from '../server/serverRead';
import { useServerReturn } from '../server/serverReturn';
import { sessionReady } from '../session/sessionToken';
import {
  type ArchivedChatLists,
  archivedChatCounts,
  loadAllArchivedChats,
  onArchivedChatsChanged,
} from './archivedChats';

// Loading archived chats takes two requests per space, so that all components share one query.

const STALE_AFTER_MS = 30_000;
const NOT_LOADED: ArchivedChatLists = { bots: null, groups: null };

function archivedQuery() {
  const queryKey = accountQueryKey('archivedChats');
  const cachedLists = () => queryClient.getQueryData<ArchivedChatLists>(queryKey) ?? NOT_LOADED;
  return {
    queryKey,
    async queryFn({ signal }: { signal: AbortSignal }): Promise<ArchivedChatLists> {
      await sessionReady();
      let lists = await loadAllArchivedChats(signal);
      if (isServerUnreachable(lists.error) && isComplete(cachedLists())) {
        await abortableDelay(SECOND_ATTEMPT_MS, signal);
        lists = await loadAllArchivedChats(signal);
      }
      // Keep the cached list of a kind that failed to load.
      const { bots, groups } = cachedLists();
      return { ...lists, bots: lists.bots ?? bots, groups: lists.groups ?? groups };
    },
  };
}

const refetchArchived = () =>
  void queryClient.invalidateQueries({ queryKey: archivedQuery().queryKey });

const hasFailed = ({ bots, groups }: ArchivedChatLists) => !bots && !groups;
const isComplete = (lists = NOT_LOADED) => !hasFailed(lists) && !lists.error;

/**
 * Returns the archived chats of all spaces. With `isFresh`, refetches whenever `enabled` becomes true,
 * or the app or the server returns.
 */
export function useArchivedChats(enabled: boolean, { isFresh = false } = {}) {
  const query = useAccountQuery(archivedQuery);
  const isInForeground = useAppForeground();
  // If only some lists fail, refetching at once might never end.
  const needsRefetch = (lists = NOT_LOADED) => isFresh || hasFailed(lists);
  const { data = NOT_LOADED, refetch } = useQuery(
    {
      ...query,
      // Enabling the query again refetches old lists: disable it only if a return should do so.
      enabled: ({ state }) => enabled && (isInForeground || (!isFresh && isComplete(state.data))),
      staleTime: ({ state }) => (needsRefetch(state.data) ? 0 : STALE_AFTER_MS),
    },
    queryClient,
  );
  useServerReturn(() => {
    if (enabled && needsRefetch(data)) void refetch();
  });
  // Never unsubscribed: the listener is registered only once, and does nothing without a mounted query.
  useEffect(() => void onArchivedChatsChanged(refetchArchived), []);
  return { ...data, reload: refetch };
}

export function useArchivedCount(enabled: boolean): number {
  const { bots, groups } = archivedChatCounts({ bots: 0, groups: 0 }, useArchivedChats(enabled));
  return bots + groups;
}

/** Returns an archived bot from the cached lists, since the chat directory doesn't contain it. */
export function useArchivedBot(botId: string | undefined): Bot | undefined {
  const [query] = useState(archivedQuery);
  const { data } = useQuery({ ...query, enabled: false }, queryClient);
  return data?.bots?.find(({ id }) => id === botId);
}

/** Adds a bot that turned out to be archived, until the lists have been refetched. */
export const addToArchived = (bot: Bot): void =>
  void queryClient.setQueryData<ArchivedChatLists>(
    archivedQuery().queryKey,
    (lists = NOT_LOADED) => ({
      ...lists,
      bots: [...(lists.bots ?? []).filter(({ id }) => id !== bot.id), bot],
    }),
    { updatedAt: 0 },
  );

/** Removes a restored or deleted chat at once, since refetching all spaces takes long. */
export const removeFromArchived = (id: string): void =>
  void queryClient.setQueryData<ArchivedChatLists>(archivedQuery().queryKey, (lists) => {
    const isOther = (chat: { id: string }) => chat.id !== id;
    return (
      lists && {
        ...lists,
        bots: lists.bots?.filter(isOther) ?? null,
        groups: lists.groups?.filter(isOther) ?? null,
      }
    );
  });
