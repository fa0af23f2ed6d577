import type { Bot } from '@wemblix/schema/bots';
import type { BotSection, Space, SpaceBot, SpaceGroup } from '@wemblix/schema/spaces';
import type { ChatRoute } from '../chats';

// The server returns the selected space with all fields, and other spaces with fewer. Saved copies
// contain even less. These types have the fields that every list of the inbox can rely on.

export type InboxBot = SpaceBot &
  Partial<
    Pick<
      Bot,
      'threadId' | 'canEdit' | 'archivedAt' | 'autoSpeak' | 'workspace' | 'disabledBuiltinTools'
    >
  >;
export type InboxGroup = SpaceGroup;

/** The content of a space. */
export interface SpaceContent {
  bots: readonly InboxBot[];
  groups: readonly InboxGroup[];
  botSections: readonly BotSection[];
}
export type InboxSpace = Omit<Space, keyof SpaceContent> & SpaceContent;

export type InboxChat = { kind: 'bot'; bot: InboxBot } | { kind: 'group'; group: InboxGroup };
export type ChatKind = InboxChat['kind'];

export const chatRecord = (chat: InboxChat): InboxBot | InboxGroup =>
  chat.kind === 'bot' ? chat.bot : chat.group;

/** The fields that identify a chat in a request. */
export const chatTarget = (kind: ChatKind, id: string): { botId: string } | { groupId: string } =>
  kind === 'bot' ? { botId: id } : { groupId: id };

/** The route of a chat screen. */
export function chatRoute(chat: InboxChat): ChatRoute {
  const { id, name } = chatRecord(chat);
  return chat.kind === 'bot'
    ? { pathname: '/thread', params: { botId: id, name } }
    : { pathname: '/group-thread', params: { groupId: id, name } };
}
