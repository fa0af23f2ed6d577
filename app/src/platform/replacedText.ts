import { deleteAll, fileExists, moveFile, readText, writeText } from './deviceFiles';
import { type FilePath, sibling } from './filePath';

// A phone can end the app between any two steps, and its way to move a file over another one
// deletes that one first. So the old text steps aside under ".bak" before the new one, finished
// under ".tmp", takes its place: whatever the moment, one of them is whole.

type Test = (text: string) => boolean;
const anyText: Test = () => true;

/**
 * The last text that `replaceText` finished, or null. A text that fails the test counts as damaged,
 * and the one before it comes back.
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

/** Replaces a text as a whole. When it fails, or the app ends meanwhile, the old one is still read. */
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
    // It is only read when the text itself is missing or damaged.
  }
}
