import {
  copyAll,
  deleteAll,
  fileExists,
  filesBelow,
  folderExists,
  readText,
  writeText,
} from '../platform/deviceFiles';
import type { FilePath } from '../platform/filePath';

// Earlier versions stored unsent messages in the cache, which the system may clear at any time.
// They are moved once. If the old folder can't be deleted, a marker file prevents that sent or
// deleted messages are restored from it.

const OLDER: FilePath = ['cache', 'outbox'];
const MARKER: FilePath = ['documents', 'outbox-legacy-done'];

const needsMigration = () => folderExists(OLDER) && !fileExists(MARKER);

/** Replaces the outbox with the old one, unless that was done before. */
export function moveLegacyOutbox(folder: FilePath, lists: readonly string[]): void {
  if (needsMigration()) {
    deleteAll(folder);
    copyAll(OLDER, folder);
    if (!isCopied(folder, lists)) throw new Error('The older outbox could not be copied');
    writeText(MARKER, '');
  }
  removeLegacyOutbox();
}

function isCopied(folder: FilePath, lists: readonly string[]): boolean {
  const copies = new Map(
    filesBelow(folder).map(({ path, bytes }) => [nameBelow(folder, path), bytes]),
  );
  return (
    filesBelow(OLDER).every(({ path, bytes }) => copies.get(nameBelow(OLDER, path)) === bytes) &&
    lists.every((name) => readText([...folder, name]) === readText([...OLDER, name]))
  );
}

const nameBelow = (folder: FilePath, path: FilePath) => path.slice(folder.length).join('/');

/**
 * Deletes the old outbox. Calls `dropNewer` to delete the current one as soon as the old one can't
 * replace it any more.
 */
export function clearLegacyOutbox(dropNewer: () => void): void {
  if (needsMigration()) attempt(() => writeText(MARKER, ''));
  dropNewer();
  removeLegacyOutbox();
  if (needsMigration()) throw new Error('The older outbox could not be deleted');
}

function removeLegacyOutbox() {
  attempt(() => deleteAll(OLDER));
  if (!folderExists(OLDER)) attempt(() => deleteAll(MARKER));
}

function attempt(task: () => void) {
  try {
    task();
  } catch {
    // Either the marker or the deletion is sufficient.
  }
}
