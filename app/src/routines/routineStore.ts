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
import { captureApiRequestContext, isContextCurrent } from '../server/requestContext';
import { captureRequestScope } from '../session/requestScope';
import { shownSpaceId } from '../session/spaceSelection';

// The routines of each bot, as all screens share them. What a person changes shows at once and is
// saved behind it; a list that the server wrote before the change must not undo it. So a write ends
// the load under way, and a load that is wanted meanwhile waits for the last write.

export const ROUTINES_POLL_MS = 15_000;
const ROUTINES_RETRY_MS = 1000;

/** The routines of a bot, in the session and space in which a screen was opened. */
export type BotRoutines = ReturnType<typeof botRoutines>;

export function botRoutines(botId: string) {
  const chat = findChat(getSearchInbox(), 'bot', botId);
  const spaceId = chat?.spaceId ?? shownSpaceId() ?? undefined;
  const query = rpcQuery('routines/list', { botId }, spaceId);
  const session = captureRequestScope();
  return {
    spaceId,
    query: { ...query, retry: 1, retryDelay: ROUTINES_RETRY_MS },
    id: hashKey(query.queryKey),
    captureContext: () => captureApiRequestContext(spaceId),
    /** False once another session has begun, which must not hear of these routines. */
    isCurrent: () => isContextCurrent(session),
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
const writesUnderWay = new Map<string, Writes>();

/** Never fails: the list tells why it could not be read. */
export async function loadBotRoutines(list: BotRoutines): Promise<void> {
  const writes = writesUnderWay.get(list.id);
  if (writes) writes.isLoadWanted = true;
  else await fetchFresh(queryClient, list.query, { reuse: true }).catch(() => undefined);
}

function beginWrite({ id }: BotRoutines): void {
  const writes = writesUnderWay.get(id) ?? { count: 0, isLoadWanted: false };
  writes.count += 1;
  writesUnderWay.set(id, writes);
}

function endWrite(list: BotRoutines): void {
  const writes = writesUnderWay.get(list.id);
  if (!writes) return;
  writes.count -= 1;
  if (writes.count > 0) return;
  writesUnderWay.delete(list.id);
  if (writes.isLoadWanted && list.isCurrent()) void loadBotRoutines(list);
}

// --- Switching

interface Switching {
  save: QueuedSave<boolean>;
  onError: (error: unknown) => void;
}
/** By list and routine, while a switch is being saved. */
const switching = new Map<string, Switching>();

/** Switches a routine on or off at once. When that can't be saved, it goes back and `onError` hears why. */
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
  const context = list.captureContext();
  return createQueuedSave(before, {
    onChange: (active) =>
      changeRoutine(list, routineId, (routine) => ({ ...routine, active, scheduleDelayed: false })),
    async save(active) {
      const requestContext = await context;
      if (!list.isCurrent()) return;
      const saved = await rpc('routines/update', { routineId, active }, { requestContext });
      // By now the switch may stand elsewhere again.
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

/** Fails when the server does. */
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

// --- Showing

const oldestFirst = (one: Routine, other: Routine): number =>
  Date.parse(one.createdAt) - Date.parse(other.createdAt) || one.id.localeCompare(other.id);

/**
 * A bot's routines, read anew every few seconds while the screen is in front; give it a key for each
 * bot. Without a bot there are none to read.
 */
export function useBotRoutines(botId: string) {
  const [list] = useState(() => botRoutines(botId));
  const [shownAt] = useState(Date.now);
  useForegroundPoll(() => loadBotRoutines(list), ROUTINES_POLL_MS, useIsFocused() && botId !== '');
  const read = useQuery({ ...list.query, enabled: false }, queryClient);
  const { data, dataUpdatedAt, errorUpdatedAt } = read;
  // The cache forgets it as soon as it reads anew.
  const [error, setError] = useState(read.error);
  if (read.error && read.error !== error) setError(read.error);

  const failedSinceShown = errorUpdatedAt >= shownAt && errorUpdatedAt > dataUpdatedAt;
  const routines = data && [...data].sort(oldestFirst);
  return {
    /** What to hand in to load, switch or delete. */
    list,
    /** Whether a run is overdue is not known when the last read has failed. */
    routines: failedSinceShown
      ? routines?.map((routine) => ({ ...routine, scheduleDelayed: false }))
      : routines,
    error: errorUpdatedAt > dataUpdatedAt ? error : null,
    readSinceShown: dataUpdatedAt >= shownAt,
    failedSinceShown,
  };
}
