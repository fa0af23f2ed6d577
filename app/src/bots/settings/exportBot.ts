import { artifactShareFileName } from '@wemblix/client/artifacts';

import { deleteAll, filesReady, writeText } from '../../platform/deviceFiles';
import type { FilePath } from '../../platform/filePath';
import { shareFile } from '../../platform/shareFile';
import { canShareText, shareText } from '../../platform/shareText';
import type { rpc } from '../../server/procedureCall';
import { isContextCurrent } from '../../server/requestContext';
import { captureRequestScope } from '../../session/requestScope';

const EXPORTS: FilePath = ['cache', 'bot-exports'];
const JSON_TYPE = 'application/json';
/** The export includes files and the whole conversation. */
const EXPORT_TIMEOUT_MS = 120_000;
/** Android limits the length of text that apps share. */
const SHARED_TEXT_MAX_LENGTH = 100_000;

/** Resolves to a function that shares the bot with other apps as a JSON document. */
export async function exportBot(botId: string, call: typeof rpc): Promise<() => Promise<void>> {
  const session = captureRequestScope();
  const manifest = await call('export/bot', { botId }, { timeoutMs: EXPORT_TIMEOUT_MS });
  return async () => {
    if (!isContextCurrent(session)) return;
    const text = JSON.stringify(manifest, null, 2);
    await filesReady();
    forgetExportedBot();
    if (text.length <= SHARED_TEXT_MAX_LENGTH && canShareText()) {
      await shareText(text);
      return;
    }
    const file = [...EXPORTS, artifactShareFileName(manifest.bot.name, JSON_TYPE)] as FilePath;
    writeText(file, text);
    await shareFile(file, JSON_TYPE);
  };
}

/**
 * Deletes the exported file, which contains the bot's memory and conversation in plain text. The
 * receiving app may read it late, so it is kept until the next export or the end of the session.
 */
export const forgetExportedBot = (): void => deleteAll(EXPORTS);
