import { base64Size } from '@wemblix/client/attachments';
import { File } from 'expo-file-system';

export interface FileContent {
  /** Empty if the file is too large. */
  contentBase64: string;
  size: number;
}

/** Reads a file from a picker's URI, unless it is known to be larger than `maxBytes`. */
export async function readUriAsBase64(uri: string, maxBytes: number): Promise<FileContent> {
  const file = new File(uri);
  const { size } = file;
  if (size && size > maxBytes) return { contentBase64: '', size };
  const contentBase64 = await file.base64();
  return { contentBase64, size: size || base64Size(contentBase64) };
}

/** Deletes a copy that the app has made. */
export const deleteUri = (uri: string): void => new File(uri).delete();
