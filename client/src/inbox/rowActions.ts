import { conversationKey } from '../chats';
import {
  type ChatKind,
  chatTarget,
  type InboxBot,
  type InboxGroup,
  type InboxSpace,
} from './inboxChats';

/** The actions on a chat in a list, with their labels. */
export const INBOX_ROW_ACTIONS = {
  read: 'Mark as Read',
  unread: 'Mark as Unread',
  archive: 'Archive',
  pin: 'Pin',
  unpin: 'Unpin',
  delete: 'Delete…',
} as const;
export type InboxRowAction = keyof typeof INBOX_ROW_ACTIONS;

export const inboxRowActionList = (
  chat: Pick<InboxBot, 'unread' | 'pinned'>,
): readonly InboxRowAction[] => [
  chat.unread ? 'read' : 'unread',
  'archive',
  chat.pinned ? 'unpin' : 'pin',
];

/** Optimistic changes that the lists of the server don't contain yet, by conversation key. */
export interface AskedChanges {
  unread: ReadonlyMap<string, boolean>;
  archiving: ReadonlySet<string>;
}

const keyOf = (kind: ChatKind, id: string) => conversationKey(chatTarget(kind, id));

/** Chats that already have the wanted value stay the same objects. */
export function applyUnreadOverrides<Chat extends InboxBot | InboxGroup>(
  kind: ChatKind,
  chats: readonly Chat[],
  unread: AskedChanges['unread'],
): readonly Chat[] {
  if (unread.size === 0) return chats;
  return chats.map((chat) => {
    const asked = unread.get(keyOf(kind, chat.id)) ?? chat.unread;
    return asked === chat.unread ? chat : { ...chat, unread: asked };
  });
}

export const withoutArchiving = <Chat extends { id: string }>(
  kind: ChatKind,
  chats: readonly Chat[],
  archiving: AskedChanges['archiving'],
): readonly Chat[] =>
  archiving.size === 0 ? chats : chats.filter(({ id }) => !archiving.has(keyOf(kind, id)));

/** Applies optimistic changes to a list of spaces. */
export function applyAskedChanges(
  spaces: readonly InboxSpace[],
  { unread, archiving }: AskedChanges,
): readonly InboxSpace[] {
  if (unread.size === 0 && archiving.size === 0) return spaces;
  const asked = <Chat extends InboxBot | InboxGroup>(kind: ChatKind, chats: readonly Chat[]) =>
    withoutArchiving(kind, applyUnreadOverrides(kind, chats, unread), archiving);
  return spaces.map((space) => ({
    ...space,
    bots: asked('bot', space.bots),
    groups: asked('group', space.groups),
  }));
}
