import { hashKey, useQuery } from '@tanstack/react-query';
import { findChat } from '@wemblix/client/inbox';
import { settleDeletion } from '@wemblix/client/server';
import { createQueuedSave, type QueuedSave } from '@wemblix/client/state';
import type { Routine } from '@wemblix/schema/routines';
import { useIsFocused } from 'expo-router';
import { useState } from 'react';

import { getSearchInbox } from '../chats/chatDirectory';
import { useForegroundPoll } from '../platform/foregroundPoll';
import { rpc } from '../server/procedureCall';
import { fetchFresh, queryClient, rpcQuery, writeSaved } from '../server/queryCache';
import { captureApiRequestContext } from '../server/requestContext';
import { useServerReturn } from '../server/serverReturn';
import { captureUser } from '../session/requestScope';
import { shownSpaceId } from '../session/spaceSelection';

// Routines of each bot, shared by all screens. Changes are optimistic, so a response from before a
// write must not overwrite them: a write cancels the pending refetch, and new refetches wait until
// all writes have completed.

export const ROUTINES_POLL_MS = 15_000;
const ROUTINES_RETRY_MS = 1000;

/** The routines of a bot, for the user and the space for which the screen was opened. */
export type BotRoutines = ReturnType<typeof botRoutines>;

export function botRoutines(botId: string) {
  const chat = findChat(getSearchInbox(), 'bot', botId);
  const spaceId = chat?.spaceId ?? shownSpaceId() ?? undefined;
  const query = rpcQuery('routines/list', { botId }, spaceId);
  return {
    spaceId,
    query: { ...query, retry: 1, retryDelay: ROUTINES_RETRY_MS },
    id: hashKey(query.queryKey),
    captureContext: () => captureApiRequestContext(spaceId),
    /** False once another user has signed in, who must not get these routines. */
    isCurrent: captureUser(),
  };
}

const change = (
  { query }: BotRoutines,
  update: (routines: readonly Routine[]) => Routine[],
): Promise<void> =>
  writeSaved<Routine[] | undefined>(queryClient, query.queryKey, (held) => held && update(held));

const changeRoutine = (
  list: BotRoutines,
  routineId: string,
  update: (routine: Routine) => Routine,
): Promise<void> =>
  change(list, (routines) =>
    routines.map((routine) => (routine.id === routineId ? update(routine) : routine)),
  );

// --- Loads and writes

interface Writes {
  count: number;
  isLoadWanted: boolean;
}
const pendingWrites = new Map<string, Writes>();

/** Never rejects: the query stores the error. */
export async function loadBotRoutines(list: BotRoutines): Promise<void> {
  const writes = pendingWrites.get(list.id);
  if (writes) writes.isLoadWanted = true;
  else await fetchFresh(queryClient, list.query, { reuse: true }).catch(() => undefined);
}

function beginWrite({ id }: BotRoutines): void {
  const writes = pendingWrites.get(id) ?? { count: 0, isLoadWanted: false };
  writes.count += 1;
  pendingWrites.set(id, writes);
}

function endWrite(list: BotRoutines): void {
  const writes = pendingWrites.get(list.id);
  if (!writes) return;
  writes.count -= 1;
  if (writes.count > 0) return;
  pendingWrites.delete(list.id);
  if (writes.isLoadWanted && list.isCurrent()) void loadBotRoutines(list);
}

// --- Toggling

interface Switching {
  save: QueuedSave<boolean>;
  onError: (error: unknown) => void;
}
/** Switches being saved, by list and routine. */
const switching = new Map<string, Switching>();

/** Updates a routine optimistically. If saving fails, reverts it and calls `onError`. */
export function setRoutineActive(
  list: BotRoutines,
  { id: routineId, active: before }: Routine,
  active: boolean,
  onError: (error: unknown) => void,
): void {
  const key = `${list.id}\n${routineId}`;
  const current = switching.get(key) ?? {
    save: createSwitchSave(list, routineId, before),
    onError,
  };
  current.onError = onError;
  switching.set(key, current);
  current.save.update(active);
}

function createSwitchSave(list: BotRoutines, routineId: string, before: boolean) {
  const key = `${list.id}\n${routineId}`;
  return createQueuedSave(before, {
    onChange: (active) =>
      changeRoutine(list, routineId, (routine) => ({ ...routine, active, scheduleDelayed: false })),
    async save(active) {
      const requestContext = await list.captureContext();
      if (!list.isCurrent()) return;
      const saved = await rpc('routines/update', { routineId, active }, { requestContext });
      // The user may have toggled the switch again meanwhile.
      await changeRoutine(list, routineId, (shown) => ({ ...saved, active: shown.active }));
    },
    onSavingChange(isSaving) {
      if (isSaving) return beginWrite(list);
      switching.delete(key);
      endWrite(list);
    },
    onError(error) {
      if (!list.isCurrent()) return;
      void loadBotRoutines(list);
      switching.get(key)?.onError(error);
    },
  });
}

// --- Deleting

/** Rejects if the request fails. */
export async function removeBotRoutine(list: BotRoutines, routineId: string): Promise<void> {
  const context = list.captureContext();
  beginWrite(list);
  try {
    const requestContext = await context;
    if (!list.isCurrent()) return;
    await settleDeletion(() => rpc('routines/remove', { routineId }, { requestContext }));
    await change(list, (routines) => routines.filter(({ id }) => id !== routineId));
  } catch (error) {
    void loadBotRoutines(list);
    throw error;
  } finally {
    endWrite(list);
  }
}

// --- React hook

const oldestFirst = (one: Routine, other: Routine): number =>
  Date.parse(one.createdAt) - Date.parse(other.createdAt) || one.id.localeCompare(other.id);

/**
 * Returns a bot's routines and refetches them periodically while the screen is focused. Use the
 * bot's id as `key` of the component. An empty id disables loading.
 */
export function useBotRoutines(botId: string) {
  const [list] = useState(() => botRoutines(botId));
  const [shownAt] = useState(Date.now);
  useForegroundPoll(() => loadBotRoutines(list), ROUTINES_POLL_MS, useIsFocused() && botId !== '');
  useServerReturn(() => {
    if (botId) void loadBotRoutines(list);
  });
  const read = useQuery({ ...list.query, enabled: false }, queryClient);
  const { data, dataUpdatedAt, errorUpdatedAt } = read;
  // The query resets its error when a refetch starts.
  const [error, setError] = useState(read.error);
  if (read.error && read.error !== error) setError(read.error);

  const failedSinceShown = errorUpdatedAt >= shownAt && errorUpdatedAt > dataUpdatedAt;
  const routines = data && [...data].sort(oldestFirst);
  return {
    /** Pass this to load, change or delete routines. */
    list,
    /** After a failed refetch, `scheduleDelayed` may be outdated. */
    routines: failedSinceShown
      ? routines?.map((routine) => ({ ...routine, scheduleDelayed: false }))
      : routines,
    error: errorUpdatedAt > dataUpdatedAt ? error : null,
    readSinceShown: dataUpdatedAt >= shownAt,
    failedSinceShown,
  };
}
