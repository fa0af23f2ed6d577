import { createListeners } from '@wemblix/client/state';
import type { Bot, Group } from '@wemblix/schema/bots';
import type { ProcedureReply } from '@wemblix/schema/contract';

import { rpc } from '../server/procedureCall';
import {
  type ApiRequestContext,
  captureApiRequestContext,
  SPACE_HEADER,
} from '../server/requestContext';

/** Null for a kind that failed to load. */
export interface ArchivedChatLists {
  bots: Bot[] | null;
  groups: Group[] | null;
  error?: unknown;
}

interface ArchivedChatCounts {
  bots: number;
  groups: number;
}

/**
 * Maximum number of spaces to load concurrently. More would delay other requests of accounts with
 * many spaces.
 */
const SPACES_AT_ONCE = 2;

const replyOf = <Value>(outcome: PromiseSettledResult<Value>): Value | null =>
  outcome.status === 'fulfilled' ? outcome.value : null;
const errorOf = (outcome: PromiseSettledResult<unknown>): unknown =>
  outcome.status === 'rejected' ? outcome.reason : undefined;

/** Loads the archived chats of one space, by default the selected one. Never rejects. */
export async function loadArchivedChats(
  signal?: AbortSignal,
  requestContext?: ApiRequestContext,
): Promise<ArchivedChatLists> {
  const options = { signal, requestContext };
  const [bots, groups] = await Promise.allSettled([
    rpc('bots/listArchived', undefined, options),
    rpc('groups/listArchived', undefined, options),
  ]);
  return {
    bots: replyOf(bots),
    groups: replyOf(groups),
    error: errorOf(bots) ?? errorOf(groups),
  };
}

/** Loads the archived chats of all spaces. Never rejects. */
export async function loadAllArchivedChats(signal?: AbortSignal): Promise<ArchivedChatLists> {
  let spaces: ProcedureReply<'spaces/list'>['spaces'];
  let context: ApiRequestContext;
  try {
    context = await captureApiRequestContext();
    ({ spaces } = await rpc('spaces/list', undefined, { signal, requestContext: context }));
  } catch (error) {
    return { bots: null, groups: null, error };
  }
  const lists: ArchivedChatLists[] = [];
  const waiting = spaces.entries();
  const loadNext = async () => {
    for (const [index, { id: spaceId }] of waiting) {
      const headers = { ...context.headers, [SPACE_HEADER]: spaceId };
      const { bots, groups, error } = await loadArchivedChats(signal, { ...context, headers });
      const here = <Chat extends Bot | Group>(chats: Chat[] | null) =>
        chats?.map((chat) => ({ ...chat, spaceId })) ?? null;
      lists[index] = { bots: here(bots), groups: here(groups), error };
    }
  };
  await Promise.all(Array.from({ length: SPACES_AT_ONCE }, loadNext));
  return {
    bots: joined(lists.map(({ bots }) => bots)),
    groups: joined(lists.map(({ groups }) => groups)),
    error: lists.find(({ error }) => error)?.error,
  };
}

const joined = <Chat>(lists: readonly (Chat[] | null)[]): Chat[] | null => {
  const known = lists.filter((list) => list !== null);
  return known.length === lists.length ? known.flat() : null;
};

/** Keeps the previous count for a kind that failed to load. */
export const archivedChatCounts = (
  previous: ArchivedChatCounts,
  { bots, groups }: ArchivedChatLists,
): ArchivedChatCounts => ({
  bots: bots?.length ?? previous.bots,
  groups: groups?.length ?? previous.groups,
});

const changes = createListeners();

/** Calls the listener whenever a chat is archived, restored or deleted in the app. */
export const onArchivedChatsChanged = changes.subscribe;

export const notifyArchivedChatsChanged = changes.notify;
