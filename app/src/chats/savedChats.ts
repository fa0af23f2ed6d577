import {
  type Conversation,
  conversationKey,
  isSavedInbox,
  isSavedThread,
  type SavedInbox,
  savedInbox,
  savedThreadSnapshot,
  smallerInbox,
} from '@wemblix/client/chats';
import { displayIdentityResult } from '@wemblix/client/server';
import { utf8Length } from '@wemblix/client/text';
import { identityLabels } from '@wemblix/i18n';
import type { ThreadSnapshot } from '@wemblix/schema/thread';

import { deleteAll, fileExists, filesBelow, readText, writeText } from '../platform/deviceFiles';
import { type FileEntry, type FilePath, fileName } from '../platform/filePath';
import { isContextCurrent } from '../server/requestContext';
import { integrationsCacheScope } from '../server/verifiedScope';
import { artifactCacheSession } from '../session/fileNamespace';
import { captureRequestScope, type ScopeValues } from '../session/requestScope';
import {
  loadSessionToken,
  loadVerifiedIntegrationsScope,
  saveVerifiedIntegrationsScope,
} from '../session/sessionToken';
import { getSearchInbox, setSearchInbox } from './chatDirectory';

// Caches the inbox and the latest conversations on disk, for each server and user. The copies are shown
// until the server responds, or while it is unreachable. Read and write errors are ignored.

/** Size limits of one copy, and of all copies, in bytes. */
export const SAVED_CHAT_MAX_BYTES = 1024 * 1024;
export const SAVED_CHATS_MAX_BYTES = 20 * 1024 * 1024;
/** All copies on the device, of any user. */
export const SAVED_INBOXES = 10;
export const SAVED_CHATS = 40;

const FOLDER: FilePath = ['cache', 'saved-chats-v3'];
/** Copies in the formats of earlier versions. */
const OLDER_FOLDERS: FilePath[] = ['saved-chats-v1', 'saved-chats-v2'].map((name) => [
  'cache',
  name,
]);
const INBOX = 'inbox';

/** The owner of the copies, and the session in which they were made. */
export interface SavedChatsScope {
  apiBase: string;
  userId: string;
  sessionGeneration: number;
  namespace: string;
}

function attempt<Result>(task: () => Result): Result | null {
  try {
    return task();
  } catch {
    return null;
  }
}

// --- Scope

/** Returns the scope if the device has it stored. */
export async function savedChatsScope(): Promise<SavedChatsScope | null> {
  const session = captureRequestScope();
  const verified = await loadVerifiedIntegrationsScope();
  return verified?.apiBase === session.apiBase ? scopeOf(session, verified) : null;
}

/** The same, but requests it from the server if necessary. */
export async function liveSavedChatsScope(): Promise<SavedChatsScope | null> {
  const known = await savedChatsScope();
  if (known) return known;
  const session = captureRequestScope();
  const confirmed = await integrationsCacheScope().catch(() => null);
  return confirmed && scopeOf(session, confirmed);
}

type Session = Pick<SavedChatsScope, 'apiBase' | 'sessionGeneration'>;

async function scopeOf(
  { apiBase, sessionGeneration }: Session,
  { userId }: { userId: string },
): Promise<SavedChatsScope | null> {
  const namespace = await loadSessionToken()
    .then(artifactCacheSession)
    .catch(() => null);
  const scope = namespace && { apiBase, userId, sessionGeneration, namespace };
  return scope && isContextCurrent(scope) ? scope : null;
}

// --- The inbox

/** Saves the current inbox, and that the server has confirmed its user. */
export async function saveInbox(
  { apiBase, sessionGeneration, selectionId }: ScopeValues,
  me: SavedInbox['me'],
  organizations?: SavedInbox['organizations'],
): Promise<void> {
  const { userId } = me;
  const spaceId = selectionId ?? me.spaceId;
  const verified = { apiBase, userId, spaceId, selectionId };
  await saveVerifiedIntegrationsScope(sessionGeneration, verified);
  const scope = await scopeOf({ apiBase, sessionGeneration }, me);
  if (scope) attempt(() => writeInbox(scope, me, organizations, spaceId));
}

/** The values from which the last copy was created. */
let copied: readonly unknown[] = [];

function writeInbox(
  scope: SavedChatsScope,
  me: SavedInbox['me'],
  organizations: SavedInbox['organizations'],
  selectedId: string,
) {
  const spaces = getSearchInbox();
  const source = [recordKey(scope, INBOX), me.spaceId, me.name, organizations, selectedId, spaces];
  const isCopied = source.every((part, index) => part === copied[index]);
  if (isCopied && fileExists(fileOf(scope, INBOX))) return;
  const inbox = savedInbox(spaces, me, organizations, selectedId);
  const excessBytes = write(scope, INBOX, { inbox });
  if (excessBytes > 0) write(scope, INBOX, { inbox: smallerInbox(inbox, excessBytes) });
  copied = source;
}

export async function loadSavedInbox(): Promise<SavedInbox | null> {
  const scope = await savedChatsScope();
  const inbox = scope && read(scope, INBOX)?.inbox;
  if (!isSavedInbox(inbox) || inbox.me.userId !== scope?.userId) return null;
  return displayIdentityResult(['spaces', 'list'], inbox, identityLabels());
}

/** Adds the saved chats to the directory. Resolves to the copy, or null if there is none. */
export async function showSavedInbox(): Promise<SavedInbox | null> {
  const session = captureRequestScope();
  const saved = await loadSavedInbox();
  if (!saved || !isContextCurrent(session)) return null;
  setSearchInbox(saved.spaces);
  return saved;
}

/** Removes a deleted or archived chat from the saved inbox, which is only updated by the next load. */
export function forgetListedChat(id: string): void {
  const isOther = (chat: { id: string }) => chat.id !== id;
  for (const path of copiesNamed(nameOf(INBOX)))
    attempt(() => {
      const { inbox, ...record } = JSON.parse(readText(path) ?? 'null');
      if (!isSavedInbox(inbox)) return;
      const spaces = inbox.spaces.map((space) => ({
        ...space,
        bots: space.bots.filter(isOther),
        groups: space.groups.filter(isOther),
      }));
      writeText(path, JSON.stringify({ ...record, inbox: { ...inbox, spaces } }));
    });
}

// --- Conversations

export function writeSavedThread(
  scope: SavedChatsScope,
  key: string,
  snapshot: ThreadSnapshot,
): void {
  if (isContextCurrent(scope) && conversationKey(snapshot) === key)
    attempt(() => write(scope, key, { snapshot: savedThreadSnapshot(snapshot) }));
}

export function readSavedThread(scope: SavedChatsScope, key: string): ThreadSnapshot | null {
  const snapshot = read(scope, key)?.snapshot;
  if (!isSavedThread(snapshot) || conversationKey(snapshot) !== key) return null;
  return displayIdentityResult(['threads', 'get'], savedThreadSnapshot(snapshot), identityLabels());
}

/** Deletes the copies of a cleared conversation with a bot, for all users. */
export const forgetSavedThread = (botId: string): void => forgetSavedCopies({ botId });

/** Deletes the copies of a conversation, or by default those of the inbox. */
export function forgetSavedCopies(conversation?: Conversation): void {
  const name = nameOf(conversation ? conversationKey(conversation) : INBOX);
  for (const path of copiesNamed(name)) attempt(() => deleteAll(path));
}

// --- Files

/** Returns the copies of a record that belong to any user. */
const copiesNamed = (name: string): FilePath[] =>
  (attempt(() => filesBelow(FOLDER)) ?? [])
    .map(({ path }) => path)
    .filter((path) => path.at(-1) === name);

const nameOf = (key: string) => `${fileName(key)}.json`;

const fileOf = ({ namespace, apiBase, userId }: SavedChatsScope, key: string): FilePath => [
  ...FOLDER,
  namespace,
  fileName(apiBase),
  `user-${fileName(userId)}`,
  nameOf(key),
];

/** Identifies a record independently of its file name. */
const recordKey = ({ namespace, apiBase, userId }: SavedChatsScope, key: string) =>
  JSON.stringify([namespace, apiBase, userId, key]);

function read(scope: SavedChatsScope, key: string): Record<string, unknown> | null {
  if (!isContextCurrent(scope)) return null;
  const record = attempt(() => JSON.parse(readText(fileOf(scope, key)) ?? 'null'));
  return record?.key === recordKey(scope, key) ? record : null;
}

/** Returns by how many bytes the copy is too large to be written, or 0. */
function write(scope: SavedChatsScope, key: string, content: object): number {
  const text = JSON.stringify({ key: recordKey(scope, key), ...content });
  const bytes = utf8Length(text);
  if (bytes > SAVED_CHAT_MAX_BYTES) return bytes - SAVED_CHAT_MAX_BYTES;
  deleteOlder();
  const path = fileOf(scope, key);
  makeRoom(path, bytes);
  writeText(path, text);
  return 0;
}

function deleteOlder() {
  for (const folder of OLDER_FOLDERS) attempt(() => deleteAll(folder));
}

/** Deletes the copies that were saved longest ago. Inboxes are only deleted for another inbox. */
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

/** Called when the session changes. */
export function clearSavedChats(): void {
  copied = [];
  deleteOlder();
  attempt(() => deleteAll(FOLDER));
}
