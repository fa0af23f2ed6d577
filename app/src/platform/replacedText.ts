import { deleteAll, fileExists, moveFile, readText, writeText } from './deviceFiles';
import { type FilePath, sibling } from './filePath';

// The app can be terminated between any two steps, and Android deletes the target before it moves a
// file onto it. So the new text is written to ".tmp", the old one is moved to ".bak", and only then
// the new one is moved into place: at any moment, one complete text exists.

type Test = (text: string) => boolean;
const anyText: Test = () => true;

/**
 * Returns the last text that `replaceText` has written completely, or null. Restores the previous
 * text if the current one fails `isWhole`.
 */
export function readReplacedText(path: FilePath, isWhole: Test = anyText): string | null {
  const current = readText(path);
  if (current !== null && isWhole(current)) return current;
  const aside = sibling(path, '.bak');
  const previous = readText(aside);
  if (previous === null || !isWhole(previous)) return null;
  moveFile(aside, path);
  return previous;
}

/**
 * Replaces a text atomically. If that fails or the app is terminated, the old text can still be
 * read.
 */
export function replaceText(path: FilePath, text: string, isWhole: Test = anyText): void {
  const [next, aside] = [sibling(path, '.tmp'), sibling(path, '.bak')];
  if (fileExists(aside)) readReplacedText(path, isWhole);
  writeText(next, text);
  if (fileExists(path)) moveFile(path, aside);
  try {
    moveFile(next, path);
  } catch (error) {
    if (readText(path) !== text) throw error;
    deleteAll(next);
  }
  try {
    deleteAll(aside);
  } catch {
    // The backup is only read when the text itself is missing or damaged.
  }
}
