import { conversationId, conversationKey } from '@wemblix/client/chats';
import {
  type ComposerMentionBinding,
  type ComposerMentionLabels,
  validateComposerMentionBindings,
} from '@wemblix/client/composer';
import { t } from '@wemblix/i18n';

import { deleteAll, moveFile, readText, writeText } from '../platform/deviceFiles';
import { type FilePath, fileName, sibling } from '../platform/filePath';
import { currentApiBase } from '../session/serverAddress';

// What was typed into a conversation and not sent, for the next time it is opened. It is read while
// the composer is drawn for the first time, so nothing here waits.

/** Whose draft it is, and of which conversation. */
export interface ComposerDraftScope {
  apiBase: string;
  userId: string;
  threadKey: string;
}

export interface ComposerDraft {
  text: string;
  bindings: ComposerMentionBinding[];
}

/** Null while the user or the conversation is not known. */
export const composerDraftScope = (
  userId?: string,
  botId?: string,
  groupId?: string,
): ComposerDraftScope | null =>
  userId && conversationId({ botId, groupId })
    ? { apiBase: currentApiBase(), userId, threadKey: conversationKey({ botId, groupId }) }
    : null;

const VERSION = 1;

const fileOf = ({ apiBase, userId, threadKey }: ComposerDraftScope): FilePath => [
  'cache',
  'composer-drafts-v1',
  fileName(apiBase),
  `user-${fileName(userId)}`,
  `${fileName(threadKey)}.json`,
];
/** A new draft is written beside the old one, and then takes its place. */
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

/** The app may have ended while a new draft was taking the place of the old one. */
function promoteRecoveredDraft(file: FilePath) {
  if (!readDraft(file) && readDraft(nextOf(file))) moveFile(nextOf(file), file);
}

/** Empty when there is none, or it can't be read. */
export function readComposerDraft(scope: ComposerDraftScope | null): ComposerDraft {
  const empty = { text: '', bindings: [] };
  if (!scope) return empty;
  const file = fileOf(scope);
  try {
    promoteRecoveredDraft(file);
  } catch {
    // It is read where it lies.
  }
  return readDraft(file) ?? readDraft(nextOf(file)) ?? empty;
}

/** False when the device refused; the old draft is still there then. */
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
      // In this order: a text that was sent must not come back from the file beside.
      deleteAll(nextOf(file));
      deleteAll(file);
    }
    return true;
  } catch {
    return false;
  }
}

/** What the list of mentions calls its targets. */
export const composerMentionLabels = (): ComposerMentionLabels => ({
  bot: t('Bot'),
  group: t('Group'),
  routine: t('Routine'),
  everyone: t('Everyone in this group'),
  connected: t('Connected'),
  needsAuth: t('Needs auth'),
});
