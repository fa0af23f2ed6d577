import { copyIn, deleteAll, filesBelow, folderBytes, namesIn } from './deviceFiles';
import type { FilePath } from './filePath';

const PREFIX = 'copy-';
/** The pickers copy chosen files. Photos stay there, since drafts and unsent messages show them. */
const PICKER_FOLDERS = ['DocumentPicker', 'ImagePicker', 'ImageManipulator'];
const DAY_MS = 24 * 3_600_000;
let copies = 0;

const copyFolders = (): FilePath[] =>
  namesIn(['cache'])
    .filter((name) => name.startsWith(PREFIX) || PICKER_FOLDERS.includes(name))
    .map((name) => ['cache', name]);

/** Deletes all copies of picked and shared files. */
export function forgetTemporaryCopies(): void {
  for (const folder of copyFolders()) deleteAll(folder);
}

/**
 * Deletes copies that earlier runs of the app have left. Younger ones may belong to a photo that is
 * being recovered.
 */
export function forgetOldCopies(): void {
  try {
    for (const { path, changedAt } of copyFolders().flatMap(filesBelow))
      if (changedAt < Date.now() - DAY_MS) deleteAll(path);
  } catch {
    // The next start tries it again.
  }
}

/**
 * Calls `use` with a copy of another app's file, and with its size, which the other app may not know.
 * The copy exists until the result is settled.
 */
export async function withTemporaryCopy<Result>(
  uri: string,
  use: (copy: FilePath, bytes: number) => Promise<Result>,
): Promise<Result> {
  const folder: FilePath = ['cache', `${PREFIX}${Date.now()}-${copies}`];
  const copy: FilePath = [...folder, 'copy'];
  copies += 1;
  try {
    await copyIn(uri, copy);
    return await use(copy, folderBytes(folder));
  } finally {
    deleteAll(folder);
  }
}
