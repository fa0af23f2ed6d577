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

// Earlier versions kept unsent messages in the cache, which the phone may empty at any time. They are
// moved over once. A marker tells that this is done where the old folder can't be deleted, or else
// messages that went out or were dropped long ago would come back from it.

const OLDER: FilePath = ['cache', 'outbox'];
const MARKER: FilePath = ['documents', 'outbox-legacy-done'];

const isWaiting = () => folderExists(OLDER) && !fileExists(MARKER);

/** Puts the older outbox in the place of the new one, unless that was done before. */
export function moveLegacyOutbox(folder: FilePath, lists: readonly string[]): void {
  if (isWaiting()) {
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

/** Drops the older outbox; `dropNewer` does so with the one in use, once the older can't replace it. */
export function clearLegacyOutbox(dropNewer: () => void): void {
  if (isWaiting()) attempt(() => writeText(MARKER, ''));
  dropNewer();
  removeLegacyOutbox();
  if (isWaiting()) throw new Error('The older outbox could not be deleted');
}

function removeLegacyOutbox() {
  attempt(() => deleteAll(OLDER));
  if (!folderExists(OLDER)) attempt(() => deleteAll(MARKER));
}

function attempt(task: () => void) {
  try {
    task();
  } catch {
    // The marker stands in for a deletion, and a deletion for the marker.
  }
}
