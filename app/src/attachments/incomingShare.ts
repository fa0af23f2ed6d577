import { createObservableStore } from '@wemblix/client/state';

import { copyIn, deleteAll, folderBytes } from '../platform/deviceFiles';
import type { FilePath } from '../platform/filePath';
import {
  clearSharedContent,
  describeSharedFile,
  readSharedContent,
  readSharedFileNames,
  sharedFileName,
} from '../platform/sharedContent';

// What another app has shared waits here until the user has picked a chat for it.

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
  /** Which share it is: a later one, or a cancellation, makes it outdated. */
  generation: number;
}

const waiting = createObservableStore<IncomingShare | null>(null);
let generation = 0;
let expiry: ReturnType<typeof setTimeout> | undefined;

export const getIncomingShare = waiting.getSnapshot;
export const subscribeIncomingShare = waiting.subscribe;
export const hasIncomingShare = (): boolean => getIncomingShare() !== null;

const timeLeft = ({ arrivedAt }: IncomingShare): number => arrivedAt + LIFETIME_MS - Date.now();

function publish(share: IncomingShare | null) {
  clearTimeout(expiry);
  if (share) expiry = setTimeout(cancelIncomingShare, Math.max(0, timeLeft(share)));
  waiting.set(share);
}

/** Takes in a share that has opened the app. A start for any other reason drops what was left over. */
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
  // A file that can't even be named is told of when its chat takes it in.
  nameFiles(share).catch(() => {});
}

/** A name is learnt by copying the whole file: too much for a long video that can't be sent anyway. */
const MAX_BYTES_TO_NAME = 100 * 1024 * 1024;

/** Calls the files what the other app calls them, for as long as the share waits for its chat. */
async function nameFiles(share: IncomingShare) {
  const { files } = share;
  const isLarge = ({ uri }: IncomingFile) =>
    (describeSharedFile(uri).bytes ?? Number.POSITIVE_INFINITY) > MAX_BYTES_TO_NAME;
  if (files.every(({ name }) => name.includes('.')) || files.some(isLarge)) return;
  const names = await readSharedFileNames();
  if (getIncomingShare() !== share) return;
  publish({
    ...share,
    files: files.map((file) => ({ ...file, name: names.get(file.uri) ?? file.name })),
  });
}

/** Has files that belong to a chat wait until it is open. */
export function offerToNextChat(files: readonly IncomingFile[]): void {
  generation += 1;
  publish({ text: '', files, arrivedAt: Date.now(), generation });
}

export function cancelIncomingShare(): void {
  generation += 1;
  clearSharedContent();
  publish(null);
}

/** Hands the share over to a chat; null when there is none any more. */
export function takeIncomingShare(): IncomingShare | null {
  const share = getIncomingShare();
  clearSharedContent();
  publish(null);
  return share && timeLeft(share) > 0 ? share : null;
}

export const isIncomingShareCurrent = (share: IncomingShare): boolean =>
  share.generation === generation && timeLeft(share) > 0;

/** Puts back what a chat could not take in, unless another share has come. */
export function retryIncomingShare(share: IncomingShare): void {
  if (isIncomingShareCurrent(share) && !hasIncomingShare()) publish(share);
}

let copies = 0;

/**
 * Gives a shared file to `use`, as a copy that lasts as long as that runs. Null when the file is too
 * large.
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

  const folder: FilePath = ['cache', `incoming-share-${Date.now()}-${copies}`];
  const copy: FilePath = [...folder, 'copy'];
  copies += 1;
  try {
    await copyIn(uri, copy);
    // The other app may have told any size.
    return folderBytes(folder) > maxBytes ? null : await use(copy, mimeType);
  } finally {
    deleteAll(folder);
  }
}

interface SharePreview {
  text: string;
  images: readonly IncomingFile[];
  /** How many more images there are than those shown. */
  extraImages: number;
  /** How many files are no images; the name when there is just one. */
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
