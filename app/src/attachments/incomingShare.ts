import { createObservableStore } from '@wemblix/client/state';

import type { FilePath } from '../platform/filePath';
import {
  clearSharedContent,
  describeSharedFile,
  readSharedContent,
  readSharedFileNames,
  sharedFileName,
} from '../platform/sharedContent';
import { withTemporaryCopy } from '../platform/temporaryCopy';

// Stores what another app has shared until the user selects a chat for it.

const LIFETIME_MS = 300_000;

export interface IncomingFile {
  uri: string;
  name: string;
  mimeType?: string;
}

export interface IncomingShare {
  text: string;
  files: readonly IncomingFile[];
  arrivedAt: number;
  /** Detects a newer share or a cancellation. */
  generation: number;
  /** Id of the group or bot whose chat gets it; undefined until the user has selected one. */
  threadKey?: string;
}

const pendingShare = createObservableStore<IncomingShare | null>(null);
let generation = 0;
let expiry: ReturnType<typeof setTimeout> | undefined;

export const getIncomingShare = pendingShare.getSnapshot;
export const subscribeIncomingShare = pendingShare.subscribe;
export const hasIncomingShare = (): boolean => getIncomingShare() !== null;

const timeLeft = ({ arrivedAt }: IncomingShare): number => arrivedAt + LIFETIME_MS - Date.now();

function publish(share: IncomingShare | null) {
  clearTimeout(expiry);
  if (share) expiry = setTimeout(cancelIncomingShare, Math.max(0, timeLeft(share)));
  pendingShare.set(share);
}

/**
 * Stores the share that opened the app. Deletes a previous one if the app starts for another
 * reason.
 */
export function receiveIncomingShare(isShare: boolean, initial: boolean): void {
  if (!isShare) {
    if (initial) cancelIncomingShare();
    return;
  }
  generation += 1;
  const { texts, files } = readSharedContent();
  const share: IncomingShare = {
    text: texts
      .map((text) => text.trim())
      .filter(Boolean)
      .join('\n'),
    files: files.map((file) => ({ ...file, name: sharedFileName(file.uri) })),
    arrivedAt: Date.now(),
    generation,
  };
  publish(share.text || share.files.length ? share : null);
  // Errors are ignored here: unreadable files are reported when a chat receives them.
  nameFiles(share).catch(() => {});
}

/** Getting a file's name copies the whole file, which takes too long for large videos. */
const MAX_BYTES_TO_NAME = 100 * 1024 * 1024;

/** Replaces generated file names with the original ones while the share is pending. */
async function nameFiles(share: IncomingShare) {
  const { files } = share;
  const isLarge = ({ uri }: IncomingFile) =>
    (describeSharedFile(uri).bytes ?? Number.POSITIVE_INFINITY) > MAX_BYTES_TO_NAME;
  if (files.every(({ name }) => name.includes('.')) || files.some(isLarge)) return;
  const names = await readSharedFileNames();
  const current = getIncomingShare();
  if (current?.generation !== share.generation) return;
  publish({
    ...current,
    files: current.files.map((file) => ({ ...file, name: names.get(file.uri) ?? file.name })),
  });
}

/** Stores files until the chat is opened. */
export function offerToChat(threadKey: string, files: readonly IncomingFile[]): void {
  generation += 1;
  publish({ text: '', files, arrivedAt: Date.now(), generation, threadKey });
}

/** Called before the chat opens that the user has selected. */
export function assignIncomingShare(threadKey: string): void {
  const share = getIncomingShare();
  if (share) publish({ ...share, threadKey });
}

export function cancelIncomingShare(): void {
  generation += 1;
  clearSharedContent();
  publish(null);
}

/** Returns and removes the pending share; null if there is none or it has expired. */
export function takeIncomingShare(): IncomingShare | null {
  const share = getIncomingShare();
  clearSharedContent();
  publish(null);
  return share && timeLeft(share) > 0 ? share : null;
}

const isIncomingShareCurrent = (share: IncomingShare): boolean =>
  share.generation === generation && timeLeft(share) > 0;

/** Restores a share that a chat failed to process, unless there is a newer one. */
export function retryIncomingShare(share: IncomingShare): void {
  if (isIncomingShareCurrent(share) && !hasIncomingShare()) publish(share);
}

/**
 * Calls `use` with a temporary copy of a shared file. Resolves to null if the file is too large.
 */
export async function readIncomingShareFile<Result>(
  uri: string,
  maxBytes: number,
  use: (copy: FilePath, mimeType: string) => Promise<Result>,
): Promise<Result | null> {
  const { mimeType, bytes } = describeSharedFile(uri);
  if (bytes === null || !Number.isFinite(bytes) || bytes < 0)
    throw new Error('Shared file size is unavailable');
  if (bytes > maxBytes) return null;

  return withTemporaryCopy(uri, async (copy, size) =>
    size > maxBytes ? null : use(copy, mimeType),
  );
}

interface SharePreview {
  text: string;
  images: readonly IncomingFile[];
  /** Number of images beyond those shown. */
  extraImages: number;
  /** Number of other files, and the name if there is only one. */
  fileCount: number;
  fileName?: string;
}

const SHOWN_IMAGES = 4;

export function sharePreview({ text, files }: IncomingShare): SharePreview {
  const images = files.filter(({ mimeType }) => mimeType?.startsWith('image/'));
  const others = files.filter((file) => !images.includes(file));
  return {
    text,
    images: images.slice(0, SHOWN_IMAGES),
    extraImages: Math.max(0, images.length - SHOWN_IMAGES),
    fileCount: others.length,
    fileName: others.length === 1 ? others[0]?.name : undefined,
  };
}
