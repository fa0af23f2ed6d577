import {
  type AttachmentLimits,
  type AttachmentPickResult,
  type AttachmentSkip,
  attachmentCountSkipReason,
  attachmentSizeSkipReason,
  base64Size,
  COULD_NOT_READ,
  filterPickedAttachments,
  inferAttachmentMimeType,
  type OfferedFile,
  PERMISSION_DENIED,
} from '@wemblix/client/attachments';
import type { Conversation } from '@wemblix/client/chats';
import { t } from '@wemblix/i18n';
import { ATTACHMENT_MAX_BYTES } from '@wemblix/schema/artifacts';
import type { ImagePickerAsset } from 'expo-image-picker';

import { readBase64 } from '../platform/deviceFiles';
import { deleteUri, readUriAsBase64 } from '../platform/pickedFile';
import { type IncomingFile, readIncomingShareFile } from './incomingShare';
import { photoName, prepareImage } from './prepareImage';
import { whileInCamera } from './recoveredPhoto';

// Pickers for message attachments. They reject if the native picker fails.

export interface PickOptions extends AttachmentLimits {
  /** Called when the picker has closed, before the files are read. */
  onChosen?: () => void;
}

/** A placeholder for a file beyond the limit, which isn't read. */
const unread = (name: string, mimeType?: string | null): OfferedFile => ({
  name,
  mimeType: inferAttachmentMimeType(name, mimeType),
  size: 0,
  contentBase64: '',
});

/** Data URL for previews, which works after the file is deleted; undefined unless it's an image. */
export const contentPreview = (mimeType: string | null, contentBase64: string) =>
  mimeType?.startsWith('image/') ? `data:${mimeType};base64,${contentBase64}` : undefined;

/** Skips a file that can't be read, so that the others are attached. */
const readOrSkip = (name: string, read: () => Promise<OfferedFile>) =>
  read().catch((): AttachmentSkip => ({ name, reason: COULD_NOT_READ }));

async function readPhotos(photos: readonly ImagePickerAsset[], limits: AttachmentLimits) {
  const result = await filterPickedAttachments(photos, limits, async (photo, hasRoom) => {
    const name = photoName(photo);
    if (!hasRoom) return unread(name, photo.mimeType);
    return readOrSkip(name, async () => {
      const image = await prepareImage({ ...photo, name });
      const content = await readUriAsBase64(image.uri, limits.maxBytes);
      return { ...image, ...content, previewUri: image.uri };
    });
  });
  // The attachments show the scaled ones.
  const shown = result.attachments.map(({ previewUri }) => previewUri);
  await deleteCopies(photos.filter(({ uri }) => !shown.includes(uri)));
  return result;
}

export async function pickFromLibrary(limits: PickOptions): Promise<AttachmentPickResult> {
  const { launchImageLibraryAsync } = await import('expo-image-picker');
  const { assets } = await launchImageLibraryAsync({
    mediaTypes: ['images'],
    allowsMultipleSelection: true,
    quality: 1,
  });
  limits.onChosen?.();
  return readPhotos(assets ?? [], limits);
}

export async function takePhoto(
  limits: PickOptions,
  chat: Conversation,
): Promise<AttachmentPickResult> {
  const { launchCameraAsync, requestCameraPermissionsAsync } = await import('expo-image-picker');
  const { granted } = await requestCameraPermissionsAsync();
  if (!granted)
    return { attachments: [], skipped: [{ name: 'camera', reason: PERMISSION_DENIED }] };
  const { assets } = await whileInCamera(chat, () =>
    launchCameraAsync({ mediaTypes: ['images'], quality: 1 }),
  );
  limits.onChosen?.();
  return readPhotos(assets?.slice(0, 1) ?? [], limits);
}

export async function pickDocuments(limits: PickOptions): Promise<AttachmentPickResult> {
  const { getDocumentAsync } = await import('expo-document-picker');
  // The picker would copy the files on the main thread, which also waits for downloads.
  const { assets } = await getDocumentAsync({ multiple: true, copyToCacheDirectory: false });
  limits.onChosen?.();
  const documents = assets ?? [];
  return filterPickedAttachments(documents, limits, async (document, hasRoom) => {
    const file = unread(document.name || 'file', document.mimeType);
    if (!hasRoom) return file;
    return readOrSkip(file.name, async () => ({
      ...file,
      ...(await readUriAsBase64(document.uri, limits.maxBytes)),
    }));
  }).finally(() => deleteCopies(documents));
}

/** Deletes copies that a picker has made. */
const deleteCopies = (files: readonly { uri: string }[]) =>
  Promise.allSettled(files.map(async ({ uri }) => deleteUri(uri)));

interface SharedFilesResult extends AttachmentPickResult {
  failedFiles: IncomingFile[];
}

/** Reads files shared by another app. Unreadable files are returned as `failedFiles`. */
export async function readSharedFiles(
  files: readonly IncomingFile[],
  limits: AttachmentLimits,
): Promise<SharedFilesResult> {
  const failedFiles: IncomingFile[] = [];
  const { maxBytes, maxCount } = limits;
  const result = await filterPickedAttachments<IncomingFile>(
    files,
    limits,
    async (file, hasRoom) => {
      const skipped = (reason: string): AttachmentSkip => ({ name: file.name, reason });
      if (!hasRoom) return skipped(attachmentCountSkipReason(maxCount));
      try {
        const { name, uri } = file;
        const read = await readIncomingShareFile(uri, maxBytes, async (copy, type) => {
          const mimeType = inferAttachmentMimeType(name, type || file.mimeType);
          const contentBase64 = (await readBase64(copy)) ?? '';
          const size = base64Size(contentBase64);
          const previewUri = contentPreview(mimeType, contentBase64);
          return { name, mimeType, size, contentBase64, previewUri };
        });
        return read ?? skipped(attachmentSizeSkipReason(maxBytes));
      } catch {
        failedFiles.push(file);
        return skipped(COULD_NOT_READ);
      }
    },
  );
  return { ...result, failedFiles };
}

interface BrandPng {
  name: string;
  mimeType: 'image/png';
  contentBase64: string;
}

/**
 * Picks a logo. Resolves to null if the user cancels, and rejects unless it's a PNG within the size
 * limit.
 */
export async function pickBrandPng(): Promise<BrandPng | null> {
  const { getDocumentAsync } = await import('expo-document-picker');
  const { assets } = await getDocumentAsync({ type: 'image/png', copyToCacheDirectory: false });
  const document = assets?.[0];
  if (!document) return null;
  const name = document.name || 'logo.png';
  const { contentBase64, size } = await readUriAsBase64(document.uri, ATTACHMENT_MAX_BYTES).finally(
    () => deleteCopies([document]),
  );
  if (!/\.png$/i.test(name) || !contentBase64 || size > ATTACHMENT_MAX_BYTES)
    throw new Error(t('Choose a PNG logo up to 10 MB.'));
  return { name, mimeType: 'image/png', contentBase64 };
}
