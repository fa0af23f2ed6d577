import { copyIn, deleteAll, folderBytes } from './deviceFiles';
import type { FilePath } from './filePath';

let copies = 0;

/**
 * Calls `use` with a copy of another app's file, and with its size, which the other app may not know.
 * The copy exists until the result is settled.
 */
export async function withTemporaryCopy<Result>(
  uri: string,
  use: (copy: FilePath, bytes: number) => Promise<Result>,
): Promise<Result> {
  const folder: FilePath = ['cache', `copy-${Date.now()}-${copies}`];
  const copy: FilePath = [...folder, 'copy'];
  copies += 1;
  try {
    await copyIn(uri, copy);
    return await use(copy, folderBytes(folder));
  } finally {
    deleteAll(folder);
  }
}
