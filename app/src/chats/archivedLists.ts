import { useQuery } from '@tanstack/react-query';
import type { Bot } from '@wemblix/schema/bots';
import { useEffect, useState, useSyncExternalStore } from 'react';

import { accountQueryKey, queryClient } from '../server/queryCache';
import { currentApiBase, subscribeApiBase } from '../session/serverAddress';
import {
  currentSessionGeneration,
  sessionReady,
  subscribeSessionGeneration,
} from '../session/sessionToken';
import {
  type ArchivedChatLists,
  archivedChatCounts,
  loadAllArchivedChats,
  onArchivedChatsChanged,
} from './archivedChats';

// It takes two requests a space to know what is archived: whoever shows it, or only its number, shares
// one reading.

const NOTHING_KNOWN: ArchivedChatLists = { bots: null, groups: null };

function archivedQuery() {
  const queryKey = accountQueryKey('archivedChats');
  return {
    queryKey,
    async queryFn({ signal }: { signal: AbortSignal }): Promise<ArchivedChatLists> {
      await sessionReady();
      const lists = await loadAllArchivedChats(signal);
      // A kind that could not be read stays as it was.
      const { bots, groups } =
        queryClient.getQueryData<ArchivedChatLists>(queryKey) ?? NOTHING_KNOWN;
      return { ...lists, bots: lists.bots ?? bots, groups: lists.groups ?? groups };
    },
  };
}

const readAnew = () => void queryClient.invalidateQueries({ queryKey: archivedQuery().queryKey });

/** What is archived in all spaces. With `isFresh` it is read anew each time that it is enabled. */
export function useArchivedChats(enabled: boolean, { isFresh = false } = {}) {
  'use no memo'; // The query is another one after a change of server or session.
  useSyncExternalStore(subscribeApiBase, currentApiBase);
  useSyncExternalStore(subscribeSessionGeneration, currentSessionGeneration);
  const { data = NOTHING_KNOWN, refetch } = useQuery(
    { ...archivedQuery(), enabled, ...(isFresh && { staleTime: 0 }) },
    queryClient,
  );
  // Held once, however many screens register it, and it costs nothing when none is left.
  useEffect(() => void onArchivedChatsChanged(readAnew), []);
  return { ...data, reload: refetch };
}

export function useArchivedCount(enabled: boolean): number {
  const { bots, groups } = archivedChatCounts({ bots: 0, groups: 0 }, useArchivedChats(enabled));
  return bots + groups;
}

/** An archived bot as a list has shown it: no other record tells of it. */
export function useArchivedBot(botId: string | undefined): Bot | undefined {
  const [query] = useState(archivedQuery);
  const { data } = useQuery({ ...query, enabled: false }, queryClient);
  return data?.bots?.find(({ id }) => id === botId);
}

/** For a bot that turns out to be archived: its chat tells who it is before all lists are read anew. */
export const addToArchived = (bot: Bot): void =>
  void queryClient.setQueryData<ArchivedChatLists>(
    archivedQuery().queryKey,
    (lists = NOTHING_KNOWN) => ({
      ...lists,
      bots: [...(lists.bots ?? []).filter(({ id }) => id !== bot.id), bot],
    }),
    { updatedAt: 0 },
  );

/** For a chat that has just been restored or deleted: reading all spaces anew takes a while. */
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
