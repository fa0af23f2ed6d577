/*
 * Callers get empty results, so code that loops over shared content has nothing to do. Describing
 * a file throws instead, since no URI can come from here.
 */
import type { SharedContent, SharedFile } from './sharedContent';

export type { SharedContent, SharedFile };

// Other apps can't share anything with the browser build.

export const SHARE_LINK = 'expo-sharing';

export const readSharedContent = (): SharedContent => ({ texts: [], files: [] });

export const readSharedFileNames = async (): Promise<ReadonlyMap<string, string>> => new Map();

export function clearSharedContent(): void {}

export function describeSharedFile(): SharedFile {
  throw new Error('Nothing is shared with a browser');
}

export const sharedFileName = (): string => 'file';
