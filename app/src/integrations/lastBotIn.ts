import { findChat } from '@wemblix/client/inbox';

import { getSearchInbox } from '../chats/chatDirectory';
import { loadLastBotId } from '../chats/lastBot';

/** Returns the bot that the user last opened, if it belongs to the space. Tools are offered to it. */
export async function lastBotIn(spaceId: string | null): Promise<string | undefined> {
  const botId = await loadLastBotId();
  const bot = findChat(getSearchInbox(), 'bot', botId);
  return bot && (spaceId === null || bot.spaceId === spaceId) ? botId : undefined;
}
