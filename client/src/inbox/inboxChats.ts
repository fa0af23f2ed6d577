import type { Bot } from '@wemblix/schema/bots';
import type { BotSection, Space, SpaceBot, SpaceGroup } from '@wemblix/schema/spaces';
import type { ChatRoute } from '../chats';

// The server tells of the selected space in full and of the others in outline, and a saved copy
// holds less still. These are the records that every list of the inbox can show.

export type InboxBot = SpaceBot &
  Partial<
    Pick<
      Bot,
      'threadId' | 'canEdit' | 'archivedAt' | 'autoSpeak' | 'workspace' | 'disabledBuiltinTools'
    >
  >;
export type InboxGroup = SpaceGroup;

/** What a space holds for its user. */
export interface SpaceContent {
  bots: readonly InboxBot[];
  groups: readonly InboxGroup[];
  botSections: readonly BotSection[];
}
export type InboxSpace = Omit<Space, keyof SpaceContent> & SpaceContent;

/** One chat of the inbox. */
export type InboxChat = { kind: 'bot'; bot: InboxBot } | { kind: 'group'; group: InboxGroup };
export type ChatKind = InboxChat['kind'];

export const chatRecord = (chat: InboxChat): InboxBot | InboxGroup =>
  chat.kind === 'bot' ? chat.bot : chat.group;

/** Names a chat to the server. */
export const chatTarget = (kind: ChatKind, id: string): { botId: string } | { groupId: string } =>
  kind === 'bot' ? { botId: id } : { groupId: id };

/** The screen of a chat. */
export function chatRoute(chat: InboxChat): ChatRoute {
  const { id, name } = chatRecord(chat);
  return chat.kind === 'bot'
    ? { pathname: '/thread', params: { botId: id, name } }
    : { pathname: '/group-thread', params: { groupId: id, name } };
}
