import {
  chatRecord,
  type InboxBot,
  type InboxChat,
  type InboxGroup,
  type InboxSpace,
} from '@wemblix/client/inbox';
import { createObservableStore } from '@wemblix/client/state';
import { useEffect, useSyncExternalStore } from 'react';

import { isContextCurrent } from '../server/requestContext';
import { captureRequestScope } from '../session/requestScope';
import { subscribeSessionGeneration } from '../session/sessionToken';

// The spaces as the home screen last showed them, for screens that want to name a chat before they
// have loaded anything. It is empty as soon as server or session are others.

/** Whose chats they are. */
type Session = Parameters<typeof isContextCurrent>[0];

interface Directory {
  session: Session;
  spaces: readonly InboxSpace[];
  /** Chats that were made since, until the home screen has loaded them too. */
  added: readonly InboxChat[];
}

const NO_SPACES: readonly InboxSpace[] = [];
const directory = createObservableStore<Directory>({
  session: { apiBase: '', sessionGeneration: -1 },
  spaces: NO_SPACES,
  added: [],
});

export function getSearchInbox(): readonly InboxSpace[] {
  const { session, spaces } = directory.getSnapshot();
  return isContextCurrent(session) ? spaces : NO_SPACES;
}

export function subscribeSearchInbox(listener: () => void): () => void {
  const unsubscribe = [directory.subscribe(listener), subscribeSessionGeneration(listener)];
  return () => {
    for (const end of unsubscribe) end();
  };
}

const hasId = (id: string) => (record: { id: string }) => record.id === id;
const holdsChat = (id: string) => (space: InboxSpace) =>
  space.bots.some(hasId(id)) || space.groups.some(hasId(id));

export function setSearchInbox(spaces: readonly InboxSpace[]): void {
  const { session, added } = directory.getSnapshot();
  const missing = added.filter((chat) => {
    const { id, spaceId } = chatRecord(chat);
    return !spaces.some(holdsChat(id)) && (!spaceId || spaces.some(hasId(spaceId)));
  });
  const kept = isContextCurrent(session) && spaces.length > 0 ? missing : [];
  directory.set({
    session: captureRequestScope(),
    spaces: kept.reduce(withChat, spaces),
    added: kept,
  });
}

/**
 * Shows a new chat everywhere at once. Whoever waited for it hands in the scope of before: a chat of
 * another session is not taken in.
 */
export function addToSearchInbox(chat: InboxChat, session: Session = captureRequestScope()): void {
  const spaces = getSearchInbox();
  if (!isContextCurrent(session) || spaces.length === 0) return;
  const { id } = chatRecord(chat);
  directory.update(({ added, ...current }) => ({
    ...current,
    spaces: withChat(spaces, chat),
    added: [...added.filter((other) => chatRecord(other).id !== id), chat],
  }));
}

export function removeFromSearchInbox(id: string): void {
  const spaces = getSearchInbox();
  if (!spaces.some(holdsChat(id))) return;
  directory.update(({ added, ...current }) => ({
    ...current,
    spaces: spaces.map((space) => (holdsChat(id)(space) ? withoutChat(space, id) : space)),
    added: added.filter((chat) => chatRecord(chat).id !== id),
  }));
}

const withoutChat = (space: InboxSpace, id: string): InboxSpace => ({
  ...space,
  bots: space.bots.filter((bot) => bot.id !== id),
  groups: space.groups.filter((group) => group.id !== id),
});

/** The chat at the end of its space; of the default one where its own is not listed. */
function withChat(spaces: readonly InboxSpace[], chat: InboxChat): readonly InboxSpace[] {
  const { id, spaceId } = chatRecord(chat);
  const target =
    spaces.find(hasId(spaceId)) ?? spaces.find(({ isDefault }) => isDefault) ?? spaces[0];
  return spaces.map((space) => {
    if (space !== target) return space;
    const others = withoutChat(space, id);
    return chat.kind === 'bot'
      ? { ...others, bots: [...others.bots, chat.bot] }
      : { ...others, groups: [...others.groups, chat.group] };
  });
}

/** Hands the spaces of the home screen to all others. */
export function usePublishSearchInbox(spaces: readonly InboxSpace[], enabled: boolean): void {
  useEffect(() => {
    if (enabled) setSearchInbox(spaces);
  }, [spaces, enabled]);
}

const useSearchInbox = () => useSyncExternalStore(subscribeSearchInbox, getSearchInbox);

/** What the inbox knows of a bot, if it knows it. */
export const useInboxBot = (botId?: string): InboxBot | undefined =>
  useSearchInbox()
    .flatMap(({ bots }) => bots)
    .find(({ id }) => id === botId);

export const useInboxGroup = (groupId?: string): InboxGroup | undefined =>
  useSearchInbox()
    .flatMap(({ groups }) => groups)
    .find(({ id }) => id === groupId);
