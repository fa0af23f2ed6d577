import { isAvailableAsync, shareAsync } from 'expo-sharing';

import { fileAddress } from './deviceFiles';
import type { FilePath } from './filePath';

export const canShareFiles = (): Promise<boolean> => isAvailableAsync();

/** Offers a file to other apps; resolves when the person has chosen one or turned away. */
export const shareFile = (path: FilePath, mimeType: string): Promise<void> =>
  shareAsync(fileAddress(path), { mimeType });
