/** A chat with a bot, or with a group of bots. */
export interface Conversation {
  botId?: string | null;
  groupId?: string | null;
}

/** The key under which the device stores data of a conversation. */
export const conversationKey = ({ botId, groupId }: Conversation): string =>
  groupId ? `group:${groupId}` : `bot:${botId ?? ''}`;

/** The id without the kind of chat, as it is stored in unsent messages. */
export const conversationId = ({ botId, groupId }: Conversation): string => groupId || botId || '';
