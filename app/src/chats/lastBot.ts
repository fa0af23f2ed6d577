import { deleteStored, readStored, writeStored } from '../platform/secureStore';

// The bot whose conversation was last open. Integrations offer their tools to it. Callers check
// that it belongs to the current server and space.

const BOT_RECORD = 'wemblet.last_bot_id';
const SPACE_RECORD = 'wemblet.last_bot_space_id';

/** Rejects if the device can't store it. */
export async function saveLastBotId(botId: string, spaceId: string | null): Promise<void> {
  if (!botId.trim()) return;
  await writeStored(BOT_RECORD, botId);
  if (spaceId) await writeStored(SPACE_RECORD, spaceId);
  else await deleteStored(SPACE_RECORD);
}

/** Resolves to an empty string if there is none, or if reading fails. */
export const loadLastBotId = async (): Promise<string> =>
  (await readStored(BOT_RECORD).catch(() => null)) ?? '';
