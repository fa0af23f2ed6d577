import {
  conversationKey,
  isSavedInbox,
  isSavedThread,
  savedInbox,
  savedThreadSnapshot,
} from '@wemblix/client/chats';
import { displayIdentityResult } from '@wemblix/client/server';
import { utf8Length } from '@wemblix/client/text';
import { identityLabels } from '@wemblix/i18n';
import type { Me } from '@wemblix/schema/account';
import type { SpaceNavigation } from '@wemblix/schema/spaces';
import type { ThreadSnapshot } from '@wemblix/schema/thread';

import { deleteAll, filesBelow, readText, writeText } from '../platform/deviceFiles';
import { type FileEntry, type FilePath, fileName } from '../platform/filePath';
import {
  type IntegrationsScope,
  integrationsCacheScope,
  isIntegrationsScopeCurrent,
} from '../server/verifiedScope';
import { artifactCacheSession } from '../session/fileNamespace';
import { captureRequestScope } from '../session/requestScope';
import {
  loadSessionToken,
  loadVerifiedIntegrationsScope,
  saveVerifiedIntegrationsScope,
} from '../session/sessionToken';

// The last inbox and the last conversations of each server, user and space, shown until the server
// has answered, or when it can't. None of it is missed: what can't be written or read is not there.

/** Bytes of one copy, and of all together. */
export const SAVED_CHAT_MAX_BYTES = 1024 * 1024;
export const SAVED_CHATS_MAX_BYTES = 20 * 1024 * 1024;
/** Copies on the device, whosever they are. */
export const SAVED_INBOXES = 10;
export const SAVED_CHATS = 40;

const FOLDER: FilePath = ['cache', 'saved-chats-v2'];
const OLDER_FOLDER: FilePath = ['cache', 'saved-chats-v1'];
const INBOX = 'inbox';

/** Whose copies they are, and in which session they were made. */
export interface SavedChatsScope extends IntegrationsScope {
  namespace: string;
}

function attempt<Result>(task: () => Result): Result | null {
  try {
    return task();
  } catch {
    return null;
  }
}

// --- Whose copies may be shown

/** The scope as far as the device knows it, without asking the server. */
export async function savedChatsScope(): Promise<SavedChatsScope | null> {
  const { apiBase, sessionGeneration, selectionId } = captureRequestScope();
  const verified = await loadVerifiedIntegrationsScope();
  if (verified?.apiBase !== apiBase) return null;
  // Without a selection, the space is the user's own: a space that was selected then is not.
  const spaceId = selectionId ?? (verified.selectionId === null ? verified.spaceId : null);
  const { userId } = verified;
  return spaceId
    ? withNamespace({ apiBase, userId, spaceId, sessionGeneration, selectionId })
    : null;
}

/** The same, but the server is asked where the device doesn't know. */
export async function liveSavedChatsScope(): Promise<SavedChatsScope | null> {
  const known = await savedChatsScope();
  if (known) return known;
  const confirmed = await integrationsCacheScope().catch(() => null);
  return confirmed && withNamespace(confirmed);
}

async function withNamespace(scope: IntegrationsScope): Promise<SavedChatsScope | null> {
  const namespace = await loadSessionToken()
    .then(artifactCacheSession)
    .catch(() => null);
  return namespace && isIntegrationsScopeCurrent(scope) ? { ...scope, namespace } : null;
}

// --- The inbox

/** Keeps the inbox as the server has just sent it, and that these are its user and space. */
export async function saveInbox(
  scope: IntegrationsScope,
  spaces: SpaceNavigation,
  me: Me,
): Promise<void> {
  const { apiBase, userId, spaceId, sessionGeneration, selectionId } = scope;
  if (!isIntegrationsScopeCurrent(scope) || me.userId !== userId) return;
  await saveVerifiedIntegrationsScope(sessionGeneration, {
    apiBase,
    userId,
    spaceId,
    selectionId,
  });
  const own = await withNamespace(scope);
  if (own) writeSavedInbox(own, spaces, me);
}

export function writeSavedInbox(scope: SavedChatsScope, spaces: SpaceNavigation, me: Me): void {
  if (isIntegrationsScopeCurrent(scope) && me.userId === scope.userId)
    attempt(() => write(scope, INBOX, { inbox: savedInbox(spaces, me) }));
}

export async function loadSavedInbox() {
  const scope = await savedChatsScope();
  return scope && readSavedInbox(scope);
}

export function readSavedInbox(scope: SavedChatsScope) {
  const inbox = read(scope, INBOX)?.inbox;
  if (!isSavedInbox(inbox) || inbox.me.userId !== scope.userId) return null;
  // Titles are not kept, yet a bot in a list has one.
  const bots = inbox.bots.map((bot) => ({ title: '', ...bot }));
  return displayIdentityResult(['bootstrap'], { ...inbox, bots }, identityLabels());
}

// --- Conversations, by their key

export function writeSavedThread(
  scope: SavedChatsScope,
  key: string,
  snapshot: ThreadSnapshot,
): void {
  if (isIntegrationsScopeCurrent(scope) && conversationKey(snapshot) === key)
    attempt(() => write(scope, key, { snapshot: savedThreadSnapshot(snapshot) }));
}

export function readSavedThread(scope: SavedChatsScope, key: string): ThreadSnapshot | null {
  const snapshot = read(scope, key)?.snapshot;
  if (!isSavedThread(snapshot) || conversationKey(snapshot) !== key) return null;
  return displayIdentityResult(['threads', 'get'], savedThreadSnapshot(snapshot), identityLabels());
}

/** For a conversation with a bot that was cleared: its copies go, whosever they are. */
export function forgetSavedThread(botId: string): void {
  const name = nameOf(conversationKey({ botId }));
  attempt(() => {
    for (const { path } of filesBelow(FOLDER)) if (path.at(-1) === name) deleteAll(path);
  });
}

// --- Files

const nameOf = (key: string) => `${fileName(key)}.json`;

const fileOf = (
  { namespace, apiBase, userId, spaceId }: SavedChatsScope,
  key: string,
): FilePath => [
  ...FOLDER,
  namespace,
  fileName(apiBase),
  `user-${fileName(userId)}`,
  `space-${fileName(spaceId)}`,
  nameOf(key),
];

/** Tells a record apart from any other's, wherever it lies. */
const recordKey = ({ namespace, apiBase, userId, spaceId }: SavedChatsScope, key: string) =>
  JSON.stringify([namespace, apiBase, userId, spaceId, key]);

function read(scope: SavedChatsScope, key: string): Record<string, unknown> | null {
  if (!isIntegrationsScopeCurrent(scope)) return null;
  const record = attempt(() => JSON.parse(readText(fileOf(scope, key)) ?? 'null'));
  return record?.key === recordKey(scope, key) ? record : null;
}

function write(scope: SavedChatsScope, key: string, content: object) {
  const text = JSON.stringify({ key: recordKey(scope, key), ...content });
  const bytes = utf8Length(text);
  if (bytes > SAVED_CHAT_MAX_BYTES) return;
  attempt(() => deleteAll(OLDER_FOLDER));
  const path = fileOf(scope, key);
  makeRoom(path, bytes);
  writeText(path, text);
}

/** Gives up the copies that were not renewed for the longest time; inboxes only for another inbox. */
function makeRoom(newFile: FilePath, bytes: number) {
  const isInbox = (path: FilePath) => path.at(-1) === nameOf(INBOX);
  const others = filesBelow(FOLDER)
    .filter(({ path }) => path.join('/') !== newFile.join('/'))
    .sort((one, other) => one.changedAt - other.changedAt);
  const inboxes = others.filter(({ path }) => isInbox(path));
  const chats = others.filter(({ path }) => !isInbox(path));

  let total = others.reduce((sum, file) => sum + file.bytes, bytes);
  const giveUpOldest = (files: FileEntry[]) => {
    const oldest = files.shift();
    if (!oldest) throw new Error('Saved cache budget unavailable');
    deleteAll(oldest.path);
    total -= oldest.bytes;
  };
  const [ofItsKind, limit] = isInbox(newFile) ? [inboxes, SAVED_INBOXES] : [chats, SAVED_CHATS];
  while (ofItsKind.length >= limit) giveUpOldest(ofItsKind);
  while (total > SAVED_CHATS_MAX_BYTES) giveUpOldest(chats);
}

/** At every change of the session. */
export function clearSavedChats(): void {
  attempt(() => deleteAll(OLDER_FOLDER));
  attempt(() => deleteAll(FOLDER));
}
