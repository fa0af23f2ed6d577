import { fileAddress } from './deviceFiles';
import type { FilePath } from './filePath';

export const canShareFiles = async (): Promise<boolean> => true;

/** Through the browser's share sheet where it has one that takes the file, else as a download. */
export async function shareFile(path: FilePath, mimeType: string): Promise<void> {
  const name = path.at(-1)!;
  const address = fileAddress(path, mimeType);
  const content = await (await fetch(address)).blob();
  const share = { files: [new File([content], name, { type: mimeType })] };
  if (navigator.canShare?.(share)) {
    try {
      return await navigator.share(share);
    } catch (error) {
      // Turned away. Anything else, such as a press too long ago, leaves the download.
      if (error instanceof DOMException && error.name === 'AbortError') return;
    }
  }
  const link = document.createElement('a');
  link.href = address;
  link.download = name;
  link.click();
}
