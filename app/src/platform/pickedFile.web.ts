/*
 * Reads a picked file through its URL into base64, or reports just its size if it exceeds the
 * limit.
 */
import type { FileContent } from './pickedFile';

export type { FileContent };

export async function readUriAsBase64(uri: string, maxBytes: number): Promise<FileContent> {
  const file = await (await fetch(uri)).blob();
  if (file.size > maxBytes) return { contentBase64: '', size: file.size };
  const reader = new FileReader();
  const address = await new Promise<string>((resolve, reject) => {
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(file);
  });
  // The content follows the first comma: `data:text/plain;base64,SGk=` gives `SGk=`.
  return { contentBase64: address.slice(address.indexOf(',') + 1), size: file.size };
}

export const deleteUri = (uri: string): void => URL.revokeObjectURL(uri);
