import { createListeners } from '@wemblix/client/state';
import type { Bot, Group } from '@wemblix/schema/bots';
import type { ProcedureReply } from '@wemblix/schema/contract';

import { rpc } from '../server/procedureCall';
import {
  type ApiRequestContext,
  captureApiRequestContext,
  SPACE_HEADER,
} from '../server/requestContext';

/** Null for a kind that could not be read; an empty list says that nothing is archived. */
export interface ArchivedChatLists {
  bots: Bot[] | null;
  groups: Group[] | null;
  /** The first failure. */
  error?: unknown;
}

interface ArchivedChatCounts {
  bots: number;
  groups: number;
}

/**
 * Spaces that are asked at the same time. Whatever the user does meanwhile has to wait behind their
 * requests, and a big account has a hundred spaces.
 */
const SPACES_AT_ONCE = 2;

const replyOf = <Value>(outcome: PromiseSettledResult<Value>): Value | null =>
  outcome.status === 'fulfilled' ? outcome.value : null;
const errorOf = (outcome: PromiseSettledResult<unknown>): unknown =>
  outcome.status === 'rejected' ? outcome.reason : undefined;

/** Of one space, by default of the selected one; never fails. */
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

/** Of all spaces, each chat with the space that it lies in; never fails. */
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

/** A kind that could not be read keeps its last count. */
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

export const notifyArchivedChatsChanged = changes.tell;
