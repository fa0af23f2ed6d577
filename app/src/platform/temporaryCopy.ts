import { copyIn, deleteAll, folderBytes, namesIn } from './deviceFiles';
import type { FilePath } from './filePath';

const PREFIX = 'copy-';
let copies = 0;

/** Deletes copies that were left when the app was terminated. */
export function forgetTemporaryCopies(): void {
  for (const name of namesIn(['cache'])) if (name.startsWith(PREFIX)) deleteAll(['cache', name]);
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
