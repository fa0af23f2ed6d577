import { withOutline } from '@wemblix/client/inbox';
import type { Bot } from '@wemblix/schema/bots';
import { useState } from 'react';

import { useInboxBot } from '../chats/chatDirectory';
import { useServerRead } from '../server/serverRead';
import { rpcIn } from '../server/spaceCall';
import { shownSpaceId } from '../session/spaceSelection';

/**
 * A bot in full, with the space in which the screen was opened. The directory adds what the responses to
 * all other requests say about the bot, so that nobody has to report a change.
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
