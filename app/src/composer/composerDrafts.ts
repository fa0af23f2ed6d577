import { conversationId, conversationKey } from '@wemblix/client/chats';
import {
  type ComposerMentionBinding,
  type ComposerMentionLabels,
  validateComposerMentionBindings,
} from '@wemblix/client/composer';
import { t } from '@wemblix/i18n';

import {
  deleteAll,
  fileExists,
  filesBelow,
  folderExists,
  moveFile,
  readText,
  writeText,
} from '../platform/deviceFiles';
import { type FilePath, fileName, sibling } from '../platform/filePath';
import { currentApiBase } from '../session/serverAddress';

// Unsent text of each conversation. Drafts are read during the first render of the composer, so all
// functions are synchronous.

export interface ComposerDraftScope {
  apiBase: string;
  userId: string;
  threadKey: string;
}

export interface ComposerDraft {
  text: string;
  bindings: ComposerMentionBinding[];
}

/** Null while the user or the conversation is unknown. */
export const composerDraftScope = (
  userId?: string,
  botId?: string,
  groupId?: string,
): ComposerDraftScope | null =>
  userId && conversationId({ botId, groupId })
    ? { apiBase: currentApiBase(), userId, threadKey: conversationKey({ botId, groupId }) }
    : null;

const VERSION = 1;

const FOLDER = 'composer-drafts-v1';

const fileOf = ({ apiBase, userId, threadKey }: ComposerDraftScope): FilePath => [
  'documents',
  FOLDER,
  fileName(apiBase),
  `user-${fileName(userId)}`,
  `${fileName(threadKey)}.json`,
];
/** A new draft is written to this file, then moved over the old one. */
const nextOf = (file: FilePath) => sibling(file, '.tmp');

function readDraft(file: FilePath): ComposerDraft | null {
  try {
    const { version, text, bindings } = Object(JSON.parse(readText(file) ?? 'null'));
    const isDraft = version === VERSION && typeof text === 'string';
    return isDraft ? { text, bindings: validateComposerMentionBindings(text, bindings) } : null;
  } catch {
    return null;
  }
}

/** Earlier versions stored the drafts in the cache, which the system may clear at any time. */
function moveCachedDrafts() {
  const cached: FilePath = ['cache', FOLDER];
  if (!folderExists(cached)) return;
  for (const { path } of filesBelow(cached)) {
    const file: FilePath = ['documents', ...path.slice(1)];
    if (!fileExists(file)) moveFile(path, file);
  }
  deleteAll(cached);
}

/** Completes a replacement if the app was terminated before the move. */
function promoteRecoveredDraft(file: FilePath) {
  if (!readDraft(file) && readDraft(nextOf(file))) moveFile(nextOf(file), file);
}

/** Returns an empty draft if there is none or it can't be read. */
export function readComposerDraft(scope: ComposerDraftScope | null): ComposerDraft {
  const empty = { text: '', bindings: [] };
  if (!scope) return empty;
  const file = fileOf(scope);
  try {
    moveCachedDrafts();
    promoteRecoveredDraft(file);
  } catch {
    // The draft is then read from the temporary file.
  }
  return readDraft(file) ?? readDraft(nextOf(file)) ?? empty;
}

/** Returns false if writing fails, which keeps the old draft. */
export function writeComposerDraft(
  scope: ComposerDraftScope,
  text: string,
  bindings: readonly ComposerMentionBinding[],
): boolean {
  const file = fileOf(scope);
  try {
    if (text) {
      promoteRecoveredDraft(file);
      writeText(nextOf(file), JSON.stringify({ version: VERSION, text, bindings }));
      moveFile(nextOf(file), file);
    } else {
      // Order matters: otherwise a crash in between would restore a sent text from the temporary
      // file.
      deleteAll(nextOf(file));
      deleteAll(file);
    }
    return true;
  } catch {
    return false;
  }
}

export const composerMentionLabels = (): ComposerMentionLabels => ({
  bot: t('Bot'),
  group: t('Group'),
  routine: t('Routine'),
  everyone: t('Everyone in this group'),
  connected: t('Connected'),
  needsAuth: t('Needs auth'),
});
