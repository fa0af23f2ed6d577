import { fileAddress } from './deviceFiles';
import type { FilePath } from './filePath';

export const canShareFiles = async (): Promise<boolean> => true;

/** Opens the browser's share sheet if it supports the file, else downloads the file. */
export async function shareFile(path: FilePath, mimeType: string): Promise<void> {
  const name = path.at(-1)!;
  const address = fileAddress(path, mimeType);
  const content = await (await fetch(address)).blob();
  const share = { files: [new File([content], name, { type: mimeType })] };
  if (navigator.canShare?.(share)) {
    try {
      return await navigator.share(share);
    } catch (error) {
      // The user has cancelled. After any other error, such as expired user activation, download
      // it.
      if (error instanceof DOMException && error.name === 'AbortError') return;
    }
  }
  const link = document.createElement('a');
  link.href = address;
  link.download = name;
  link.click();
}
