import { withOutline } from '@wemblix/client/inbox';
import type { Bot } from '@wemblix/schema/bots';
import { useState } from 'react';

import { useInboxBot } from '../chats/chatDirectory';
import { queryClient, rpcQuery, writeSaved } from '../server/queryCache';
import { useQueryRead } from '../server/serverRead';
import { rpcIn } from '../server/spaceCall';
import { shownSpaceId } from '../session/spaceSelection';

/** A bot of the space in which a screen was opened, whichever is selected later. */
function createBotRecord(botId: string) {
  const spaceId = shownSpaceId();
  const query = rpcQuery('bots/get', { botId }, spaceId ?? undefined);
  return {
    spaceId,
    query,
    /** Calls the server about the bot. */
    rpc: rpcIn(spaceId),
    /** Takes in what the server has just told of the bot, after a save for example. */
    show: (told: Partial<Bot>) =>
      writeSaved<Bot | undefined>(
        queryClient,
        query.queryKey,
        (held) => held && { ...held, ...told },
      ),
  };
}

export type BotRecord = ReturnType<typeof useBotRecord>;

/**
 * A bot in full. Its profile and its settings share one record, loaded anew each time that one of them
 * comes to the front; whatever else the app hears of the bot is in it too.
 */
export function useBotRecord(botId: string, loadFailure?: string) {
  const [{ query, ...record }] = useState(() => createBotRecord(botId));
  const { data, error, reload } = useQueryRead(query, { failure: loadFailure });
  const known = useInboxBot(botId);
  const bot: Bot | undefined = data && known ? withOutline(data, known) : data;
  return { ...record, bot, error, reload };
}
