import { confirmedBotFields } from '@wemblix/client/chats';
import { withOutline } from '@wemblix/client/inbox';
import type { Bot, UpdateBotInput } from '@wemblix/schema/bots';
import type { ProcedureName } from '@wemblix/schema/contract';
import { useState } from 'react';

import { useInboxBot } from '../chats/chatDirectory';
import type { rpc } from '../server/procedureCall';
import { useServerRead } from '../server/serverRead';
import { rpcIn } from '../server/spaceCall';
import { shownSpaceId } from '../session/spaceSelection';

/**
 * Returns the full record of a bot, and the space in which the screen was opened. The record contains
 * the changes that are made with `call`. The chat directory adds those from all other requests, but
 * lacks archived bots.
 */
export function useBotRecord(botId: string, failure?: string) {
  const [spaceId] = useState(shownSpaceId);
  const send = rpcIn(spaceId);
  const { data, error, reload, change } = useServerRead(
    ['bot', botId],
    () => send('bots/get', { botId }),
    { failure },
  );
  const call: typeof rpc = async (procedure, ...request) => {
    const reply = await send(procedure, ...request);
    const fields = confirmedFields(procedure, request[0], reply);
    if (fields) change((bot) => ({ ...bot, ...fields }));
    return reply;
  };
  const known = useInboxBot(botId);
  const bot: Bot | undefined = data && known ? withOutline(data, known) : data;
  return { bot, error, reload, spaceId, call };
}

/** The fields of the bot that are certainly current after a response. */
function confirmedFields(
  procedure: ProcedureName,
  input: unknown,
  reply: unknown,
): Partial<Bot> | undefined {
  const bot = reply as Bot;
  if (procedure === 'bots/update') return confirmedBotFields(input as UpdateBotInput, bot);
  if (procedure === 'bots/setComputer') return { computerMode: bot.computerMode };
  return procedure === 'bots/get' || procedure === 'bots/restoreInstructions' ? bot : undefined;
}
