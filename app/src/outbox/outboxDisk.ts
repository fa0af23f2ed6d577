/*
 * Keeps unsent messages on the device within one size limit. Contents go to disk when a message is
 * admitted and are left out of the entries from then on, until hydrate reads them for a delivery.
 * Loading reconciles the list with the folders: a record without a folder is dropped, and a folder
 * without an accepted record is deleted. Failures reach the caller as OUTBOX_STORAGE_UNAVAILABLE,
 * except that deletions of message folders fail silently and hydrate passes its own errors on.
 */
import { utf8Length } from '@wemblix/client/text';
import * as v from 'valibot';

import {
  deleteAll,
  fileAddress,
  fileExists,
  filesBelow,
  folderExists,
  makeFolder,
  namesIn,
  readBase64,
  writeBase64,
} from '../platform/deviceFiles';
import { type FilePath, fileName } from '../platform/filePath';
import { readReplacedText, replaceText } from '../platform/replacedText';
import { clearLegacyOutbox, moveLegacyOutbox } from './legacyOutbox';
import type { OutboxDisk } from './sendList';
import type { UnsentSend } from './unsentSend';

// Unsent messages are stored as a JSON list, with a folder for the attachments of each message.
// A message needs both: its folder is created before the list contains it, and deleted afterwards,
// which works even on a full disk.

export const OUTBOX_MAX_BYTES = 50 * 1024 * 1024;

/**
 * load deletes everything in here that it can't assign to a message, so nothing else may be stored
 * in this folder.
 */
const FOLDER: FilePath = ['documents', 'outbox'];
const LIST_NAME = 'sends-v4.json';
const LIST: FilePath = [...FOLDER, LIST_NAME];
/** These only exist while the list is being replaced. */
const LIST_COPIES = [`${LIST_NAME}.tmp`, `${LIST_NAME}.bak`];

const folderOf = (clientNonce: string): FilePath => [...FOLDER, fileName(clientNonce)];
/** Attachments are named after their index in the message. */
const fileOf = (clientNonce: string, index: number): FilePath => [
  ...folderOf(clientNonce),
  String(index),
];

/**
 * JSON would write a Map as an empty object, so the artifact IDs are stored as pairs and load
 * builds the Map again.
 */
type StoredSend = Omit<UnsentSend, 'artifactIds'> & { artifactIds: [string, string][] };

/** Validates only what a delivery needs. Properties of later versions are preserved. */
const StoredSendSchema = v.object({
  payload: v.object({
    originThreadKey: v.string(),
    displayText: v.string(),
    plan: v.object({ routineIds: v.array(v.string()), mentionPayload: v.array(v.unknown()) }),
    attachments: v.array(v.object({ id: v.string(), name: v.string(), mimeType: v.string() })),
  }),
  clientNonce: v.pipe(v.string(), v.regex(/^[\w-]{1,200}$/)),
  artifactIds: v.array(v.tuple([v.string(), v.string()])),
  state: v.picklist(['queued', 'failed', 'refused']),
  apiBase: v.string(),
  spaceId: v.nullable(v.string()),
  userId: v.string(),
  cacheSession: v.string(),
});
/**
 * v.is leaves the record untouched, whereas the output of v.parse would lack the properties that
 * the schema doesn't name.
 */
const isStoredSend = (record: unknown): record is StoredSend => v.is(StoredSendSchema, record);

/**
 * Accepts any JSON array, even one with invalid records, which load filters one by one. Text that
 * was cut off fails to parse.
 */
function isList(text: string): boolean {
  try {
    return Array.isArray(JSON.parse(text));
  } catch {
    return false;
  }
}

/** Messages that are being sent are queued again after a restart. */
const storedForm = (entry: UnsentSend) => ({
  ...entry,
  payload: {
    ...entry.payload,
    attachments: entry.payload.attachments.map(
      ({ contentBase64: _content, previewUri: _preview, ...file }) => file,
    ),
  },
  artifactIds: [...entry.artifactIds],
  shownBefore: undefined,
  state: entry.state === 'pending' ? 'queued' : entry.state,
});

/** Adds the preview URIs of stored images. */
const withFiles = (entry: UnsentSend): UnsentSend => ({
  ...entry,
  payload: {
    ...entry.payload,
    attachments: entry.payload.attachments.map((file, index) => {
      const path = fileOf(entry.clientNonce, index);
      // A missing file only costs the preview here; hydrate reports it when the content is needed.
      const isPicture = file.mimeType.startsWith('image/') && fileExists(path);
      const previewUri = isPicture ? fileAddress(path, file.mimeType) : undefined;
      return { ...file, contentBase64: '', previewUri };
    }),
  },
});

/**
 * Leaves out files by their first name below the folder: for documents/outbox/one/0 that is "one",
 * at index 2 of the path.
 */
const usedBytes = (...left: string[]) =>
  filesBelow(FOLDER)
    .filter(({ path }) => !left.includes(path[FOLDER.length]!))
    .reduce((sum, file) => sum + file.bytes, 0);

export const outboxDisk: OutboxDisk = {
  admit: (entry) =>
    orUnavailable(() => {
      const { clientNonce, payload } = entry;
      const folder = folderOf(clientNonce);
      // The folder may belong to a stored message with the same nonce, whose files would be
      // overwritten, or deleted after an error.
      if (folderExists(folder)) return null;
      // Four Base64 characters hold three bytes, so 1600 characters count as 1200. Padding makes
      // the estimate slightly too high. The stored form is included so that the list has room for
      // the entry.
      const needed = payload.attachments.reduce(
        (sum, { contentBase64 }) => sum + Math.floor(contentBase64.length * 0.75),
        utf8Length(JSON.stringify(storedForm(entry))) + 2,
      );
      // The current list counts, since the new entry is added to it.
      if (usedBytes(...LIST_COPIES) + needed > OUTBOX_MAX_BYTES) return null;
      try {
        makeFolder(folder);
        for (const [index, { contentBase64 }] of payload.attachments.entries())
          writeBase64(fileOf(clientNonce, index), contentBase64);
        return withFiles(entry);
      } catch (error) {
        // A partly written folder would make the next attempt with this nonce return null.
        tryToDelete(folder);
        throw error;
      }
    }),

  save: (entries) =>
    orUnavailable(() => {
      const text = JSON.stringify(entries.map(storedForm));
      if (readReplacedText(LIST, isList) === text) return;
      // The new text replaces the whole list, so the old one is not counted.
      if (usedBytes(LIST_NAME, ...LIST_COPIES) + utf8Length(text) > OUTBOX_MAX_BYTES)
        throw new Error('Outbox full');
      replaceText(LIST, text, isList);
    }),

  load: (scope) =>
    orUnavailable(() => {
      // Has to run before the list is read, so that moved messages are loaded too.
      moveLegacyOutbox(FOLDER, [LIST_NAME, ...LIST_COPIES]);
      const records: unknown[] = JSON.parse(readReplacedText(LIST, isList) ?? '[]');
      // The schema comes first because its pattern for the nonce keeps a value such as ../cache
      // out of the paths built next.
      const entries = records
        .filter(isStoredSend)
        .filter(({ clientNonce }) => folderExists(folderOf(clientNonce)))
        .filter(
          ({ apiBase, userId, cacheSession }) =>
            !scope ||
            (apiBase === scope.apiBase &&
              userId === scope.userId &&
              cacheSession === scope.cacheSession),
        )
        .map((record) => withFiles({ ...record, artifactIds: new Map(record.artifactIds) }));

      const known = [LIST_NAME, ...entries.map(({ clientNonce }) => fileName(clientNonce))];
      for (const name of namesIn(FOLDER)) if (!known.includes(name)) tryToDelete([...FOLDER, name]);
      return entries;
    }),

  async hydrate(entry) {
    const { clientNonce, payload, artifactIds } = entry;
    const attachments = payload.attachments.map(async (file, index) => {
      // The file of an uploaded attachment isn't needed any more and may be missing.
      if (artifactIds.has(file.id)) return file;
      const contentBase64 = await readBase64(fileOf(clientNonce, index));
      if (contentBase64 === null) throw new Error('ATTACHMENT_UNAVAILABLE');
      return { ...file, contentBase64 };
    });
    return { ...entry, payload: { ...payload, attachments: await Promise.all(attachments) } };
  },

  // If this fails, load deletes the folder once the list no longer contains the message.
  forget: (clientNonce) => tryToDelete(folderOf(clientNonce)),

  clear: () => orUnavailable(() => clearLegacyOutbox(() => tryToDelete(FOLDER))),
};

/**
 * Works only for synchronous functions, since the rejection of a returned promise would bypass the
 * catch.
 */
function orUnavailable<Result>(use: () => Result): Result {
  try {
    return use();
  } catch (cause) {
    throw new Error('OUTBOX_STORAGE_UNAVAILABLE', { cause });
  }
}

/** After an error, the next start deletes the unreferenced files. */
function tryToDelete(path: FilePath) {
  try {
    deleteAll(path);
  } catch {
    // See above.
  }
}
