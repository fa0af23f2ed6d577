import { deleteStored, readStored, writeStored } from '../platform/secureStore';

// The bot whose conversation was open last: settings of tools offer to use them in it. Whoever asks
// checks that it belongs to the server and space at hand.

const BOT_RECORD = 'wemblet.last_bot_id';
const SPACE_RECORD = 'wemblet.last_bot_space_id';

/** Fails when the device refuses. */
export async function saveLastBotId(botId: string, spaceId: string | null): Promise<void> {
  if (!botId.trim()) return;
  await writeStored(BOT_RECORD, botId);
  if (spaceId) await writeStored(SPACE_RECORD, spaceId);
  else await deleteStored(SPACE_RECORD);
}

/** Empty when there was none, or the device can't tell. */
export const loadLastBotId = async (): Promise<string> =>
  (await readStored(BOT_RECORD).catch(() => null)) ?? '';
