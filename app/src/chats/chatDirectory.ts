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
import { isContextCurrent } from '../server/requestContext';
import { captureRequestScope } from '../session/requestScope';
import { subscribeSessionGeneration } from '../session/sessionToken';

// What the app knows of its spaces, bots and groups, in one place: every answer of the server ends
// here, and every screen reads from here. Another session, or another server, begins with nothing.

/** Whose chats they are. */
type Session = Parameters<typeof isContextCurrent>[0];

const changes = createListeners();
let held: { session: Session; directory: ChatDirectory } | undefined;

/** The directory of the session that the app is in. */
export function chatDirectory(): ChatDirectory {
  if (!held || !isContextCurrent(held.session)) {
    const directory = createChatDirectory(() => {
      if (held?.directory === directory) changes.tell();
    });
    held = { session: captureRequestScope(), directory };
  }
  return held.directory;
}

/** Shows the directory every answer of the server; `shell/connectRooms` hands it over. */
export const directoryObserver: CallObserver = {
  begin: () => chatDirectory().now(),
  answered: (procedure, input, reply, call) =>
    takeReply(chatDirectory(), procedure, { input, reply, ...call }),
};

/** All spaces with their chats, as their user sees them; the same list as long as nothing changes. */
export const getSearchInbox = (): readonly InboxSpace[] => chatDirectory().spaces();

export function subscribeSearchInbox(listener: () => void): () => void {
  const unsubscribe = [changes.subscribe(listener), subscribeSessionGeneration(listener)];
  return () => {
    for (const leave of unsubscribe) leave();
  };
}

/** Shows what the device remembers, until the server has answered. */
export const setSearchInbox = (spaces: readonly InboxSpace[]): void =>
  chatDirectory().restore(spaces);

/** For a chat that is gone without an answer of the server saying so. */
export const removeFromSearchInbox = (id: string): void => chatDirectory().removeChat(id);

/** Shows what the user has asked for before the server has taken it. */
export function askForChange(change: (asked: AskedChanges) => Partial<AskedChanges>): void {
  const directory = chatDirectory();
  directory.ask(change(directory.asked()));
}

export const useSearchInbox = (): readonly InboxSpace[] =>
  useSyncExternalStore(subscribeSearchInbox, getSearchInbox);

/** What is known of a bot, if anything is. */
export const useInboxBot = (botId?: string): InboxBot | undefined =>
  findChat(useSearchInbox(), 'bot', botId) as InboxBot | undefined;

export const useInboxGroup = (groupId?: string): InboxGroup | undefined =>
  findChat(useSearchInbox(), 'group', groupId) as InboxGroup | undefined;

/** The chat is hidden already, and comes back if the server refuses. */
export const useIsBeingArchived = (chat: Conversation): boolean =>
  useSyncExternalStore(subscribeSearchInbox, () =>
    chatDirectory().asked().archiving.has(conversationKey(chat)),
  );

/** The bots and groups of one space, whichever is selected. */
export const useSpaceChats = (spaceId: string | null): InboxSpace | undefined =>
  useSyncExternalStore(subscribeSearchInbox, () =>
    spaceId ? chatDirectory().space(spaceId) : undefined,
  );
