import { isAvailableAsync, shareAsync } from 'expo-sharing';

import { fileAddress } from './deviceFiles';
import type { FilePath } from './filePath';

export const canShareFiles = (): Promise<boolean> => isAvailableAsync();

/** Opens the share sheet, which can also save the file on the phone. Resolves when it closes. */
export const shareFile = (path: FilePath, mimeType: string): Promise<void> =>
  shareAsync(fileAddress(path), { mimeType });
