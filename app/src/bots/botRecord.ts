import { withOutline } from '@wemblix/client/inbox';
import type { Bot } from '@wemblix/schema/bots';
import { useState } from 'react';

import { useInboxBot } from '../chats/chatDirectory';
import { useServerRead } from '../server/serverRead';
import { rpcIn } from '../server/spaceCall';
import { shownSpaceId } from '../session/spaceSelection';

/**
 * Returns the full record of a bot, and the space in which the screen was opened. The chat
 * directory adds changes from the responses to all other requests.
 */
export function useBotRecord(botId: string, failure?: string) {
  const [spaceId] = useState(shownSpaceId);
  const call = rpcIn(spaceId);
  const { data, error, reload } = useServerRead(['bot', botId], () => call('bots/get', { botId }), {
    failure,
  });
  const known = useInboxBot(botId);
  const bot: Bot | undefined = data && known ? withOutline(data, known) : data;
  return { bot, error, reload, spaceId, call };
}
