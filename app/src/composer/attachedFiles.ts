import type { PendingAttachment } from '@wemblix/client/attachments';

import { contentPreview } from '../attachments/filePickers';
import { deleteAll, filesBelow, namesIn, readText, writeText } from '../platform/deviceFiles';
import { type FilePath, fileName } from '../platform/filePath';
import type { ComposerDraftScope } from './composerDrafts';

// Files that are attached to a draft. They are stored, since Android may end the app as soon as the
// user looks at another one, and since they need much memory. The system may delete them if it
// needs the space.

const FOLDER: FilePath = ['cache', 'attached-files'];

const folderOf = ({ apiBase, userId, threadKey }: ComposerDraftScope): FilePath => [
  ...FOLDER,
  fileName(apiBase),
  fileName(userId),
  fileName(threadKey),
];

/**
 * The first line describes the file. The rest is its content, which is too long for JSON. Files are
 * sorted by `order`: the device reports the same time for all that are written together.
 */
function textOf({ previewUri, contentBase64, ...file }: PendingAttachment, order: number): string {
  const { length } = contentBase64;
  const header = { ...file, order, length, hasPreview: Boolean(previewUri) };
  return `${JSON.stringify(header)}\n${contentBase64}`;
}

/** Returns undefined if the app was terminated while writing the text. */
function parseFile(text: string): { file: PendingAttachment; order: number } | undefined {
  const end = text.indexOf('\n');
  const { order, length, hasPreview, ...file } = JSON.parse(
    text.slice(0, Math.max(end, 0)) || '{}',
  );
  const contentBase64 = text.slice(end + 1);
  if (contentBase64.length !== length) return undefined;
  const previewUri = hasPreview ? contentPreview(file.mimeType, contentBase64) : undefined;
  return { file: { ...file, contentBase64, previewUri }, order };
}

/** Returns the files in the order in which they were attached, none if they can't be read. */
export function readAttachedFiles(scope: ComposerDraftScope): PendingAttachment[] {
  try {
    return filesBelow(folderOf(scope))
      .flatMap(({ path }) => parseFile(readText(path) ?? '') ?? [])
      .sort((one, other) => one.order - other.order)
      .map(({ file }) => file);
  } catch {
    return [];
  }
}

/** Stores these files and deletes all others of the draft. Returns false if that fails. */
export function storeAttachedFiles(
  scope: ComposerDraftScope,
  files: readonly PendingAttachment[],
): boolean {
  const folder = folderOf(scope);
  try {
    const stored = namesIn(folder);
    for (const name of stored)
      if (!files.some(({ id }) => fileName(id) === name)) deleteAll([...folder, name]);
    for (const [index, file] of files.entries()) {
      const name = fileName(file.id);
      if (!stored.includes(name)) write([...folder, name], textOf(file, Date.now() + index));
    }
    return true;
  } catch {
    return false;
  }
}

function write(path: FilePath, text: string) {
  try {
    writeText(path, text);
  } catch (error) {
    // It would count as stored.
    deleteAll(path);
    throw error;
  }
}

/** Deletes the files of all drafts. */
export const forgetAttachedFiles = (): void => deleteAll(FOLDER);
