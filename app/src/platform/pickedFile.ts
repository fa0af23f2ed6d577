import { base64Size } from '@wemblix/client/attachments';
import { File } from 'expo-file-system';

import { fileAddress } from './deviceFiles';
import { withTemporaryCopy } from './temporaryCopy';

export interface FileContent {
  /** Empty if the file is too large. */
  contentBase64: string;
  size: number;
}

const isForeign = (uri: string): boolean => uri.startsWith('content:');

/** Reads a file from a picker's URI, unless it is larger than `maxBytes`. */
export async function readUriAsBase64(uri: string, maxBytes: number): Promise<FileContent> {
  const file = new File(uri);
  const { size } = file;
  if (size && size > maxBytes) return { contentBase64: '', size };
  if (!isForeign(uri)) {
    const contentBase64 = await file.base64();
    return { contentBase64, size: size || base64Size(contentBase64) };
  }
  return withTemporaryCopy(uri, (copy) => readUriAsBase64(fileAddress(copy), maxBytes));
}

/** Deletes a copy that the app has made, but never a document of the user. */
export function deleteUri(uri: string): void {
  if (!isForeign(uri)) new File(uri).delete();
}
