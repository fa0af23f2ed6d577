/** A chat with a bot, or with a group of bots. */
export interface Conversation {
  botId?: string | null;
  groupId?: string | null;
}

/** The name under which the device keeps what belongs to a conversation. */
export const conversationKey = ({ botId, groupId }: Conversation): string =>
  groupId ? `group:${groupId}` : `bot:${botId ?? ''}`;

/** The same without its kind, as unsent messages name the chat that they were written in. */
export const conversationId = ({ botId, groupId }: Conversation): string => groupId || botId || '';
