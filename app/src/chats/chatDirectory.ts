import { type Conversation, conversationKey } from '@wemblix/client/chats';
import {
  type AskedChanges,
  type ChatDirectory,
  createChatDirectory,
  findChat,
  type InboxBot,
  type InboxGroup,
  type InboxSpace,
  takeReply,
} from '@wemblix/client/inbox';
import { createListeners } from '@wemblix/client/state';
import { useSyncExternalStore } from 'react';

import type { CallObserver } from '../server/callObserver';
import { captureUser } from '../session/requestScope';
import { subscribeSessionGeneration } from '../session/sessionToken';

// Central store of spaces, bots and groups. Every response of the server updates it, and all
// screens read from it. It is empty after a change of user or server.

const changes = createListeners();
let current: { isSameUser: () => boolean; directory: ChatDirectory } | undefined;

/** Returns the directory of the current user. */
export function chatDirectory(): ChatDirectory {
  if (!current?.isSameUser()) {
    const directory = createChatDirectory(() => {
      if (current?.directory === directory) changes.notify();
    });
    current = { isSameUser: captureUser(), directory };
  }
  return current.directory;
}

/** Updates the directory with every response; registered by `shell/connectModules`. */
export const directoryObserver: CallObserver = {
  begin: () => chatDirectory().now(),
  answered: (procedure, input, reply, call) =>
    takeReply(chatDirectory(), procedure, { input, reply, ...call }),
};

/** Returns all spaces with their chats. The array keeps its identity until something changes. */
export const getSearchInbox = (): readonly InboxSpace[] => chatDirectory().spaces();

export function subscribeSearchInbox(listener: () => void): () => void {
  const unsubscribe = [changes.subscribe(listener), subscribeSessionGeneration(listener)];
  return () => {
    for (const leave of unsubscribe) leave();
  };
}

/** Restores cached spaces until the server responds. */
export const setSearchInbox = (spaces: readonly InboxSpace[]): void =>
  chatDirectory().restore(spaces);

/** For chats that were deleted without a response that says so. */
export const removeFromSearchInbox = (id: string): void => chatDirectory().removeChat(id);

/** Applies an optimistic change. */
export function askForChange(change: (asked: AskedChanges) => Partial<AskedChanges>): void {
  const directory = chatDirectory();
  directory.ask(change(directory.asked()));
}

export const useSearchInbox = (): readonly InboxSpace[] =>
  useSyncExternalStore(subscribeSearchInbox, getSearchInbox);

/** Returns the bot if it is in the directory. */
export const useInboxBot = (botId?: string): InboxBot | undefined =>
  findChat(useSearchInbox(), 'bot', botId) as InboxBot | undefined;

export const useInboxGroup = (groupId?: string): InboxGroup | undefined =>
  findChat(useSearchInbox(), 'group', groupId) as InboxGroup | undefined;

/** True while the request is pending: the chat is hidden, and reappears after an error. */
export const useIsBeingArchived = (chat: Conversation): boolean =>
  useSyncExternalStore(subscribeSearchInbox, () =>
    chatDirectory().asked().archiving.has(conversationKey(chat)),
  );

/** Returns the bots and groups of a space, which needn't be the selected one. */
export const useSpaceChats = (spaceId: string | null): InboxSpace | undefined =>
  useSyncExternalStore(subscribeSearchInbox, () =>
    spaceId ? chatDirectory().space(spaceId) : undefined,
  );
