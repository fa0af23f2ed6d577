import { base64Size } from '@wemblix/client/attachments';
import { File } from 'expo-file-system';

import { copyIn, deleteAll, fileAddress } from './deviceFiles';
import type { FilePath } from './filePath';

export interface FileContent {
  /** Empty if the file is too large. */
  contentBase64: string;
  size: number;
}

const isForeign = (uri: string): boolean => uri.startsWith('content:');

let copies = 0;

/** Reads a file from a picker's URI, unless it is larger than `maxBytes`. */
export async function readUriAsBase64(uri: string, maxBytes: number): Promise<FileContent> {
  const file = new File(uri);
  const { size } = file;
  if (size && size > maxBytes) return { contentBase64: '', size };
  if (!isForeign(uri)) {
    const contentBase64 = await file.base64();
    return { contentBase64, size: size || base64Size(contentBase64) };
  }
  // Other apps may not know the size of their file, so a copy is checked before it is read.
  const copy: FilePath = ['cache', `picked-${Date.now()}-${copies}`];
  copies += 1;
  try {
    await copyIn(uri, copy);
    return await readUriAsBase64(fileAddress(copy), maxBytes);
  } finally {
    deleteAll(copy);
  }
}

/** Deletes a copy that the app has made, but never a document of the user. */
export function deleteUri(uri: string): void {
  if (!isForeign(uri)) new File(uri).delete();
}
