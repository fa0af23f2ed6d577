import {
  type Artifact,
  type ATTACHMENT_ALLOWED_MIME_TYPES,
  isAllowedAttachmentMimeType,
  isAttachmentImageMimeType,
} from '@wemblix/schema/artifacts';
import type { MessageBlock } from '@wemblix/schema/thread';

type AttachmentMimeType = (typeof ATTACHMENT_ALLOWED_MIME_TYPES)[number];

export interface PickedAttachment {
  id: string;
  name: string;
  mimeType: string;
  contentBase64: string;
  previewUri?: string;
}

/** An attachment in the composer of a conversation that has not been sent yet. */
export interface PendingAttachment extends PickedAttachment {
  /** The id of the conversation's group, or of its bot. */
  threadKey: string;
}

const EXTENSIONS: Readonly<Record<AttachmentMimeType, string>> = {
  'audio/mpeg': '.mp3',
  'audio/wav': '.wav',
  'audio/ogg': '.ogg',
  'audio/mp4': '.m4a',
  'video/mp4': '.mp4',
  'image/jpeg': '.jpg',
  'image/png': '.png',
  'image/webp': '.webp',
  'image/gif': '.gif',
  'application/pdf': '.pdf',
  'text/plain': '.txt',
  'text/markdown': '.md',
  'text/csv': '.csv',
  'application/vnd.ms-excel': '.xls',
  'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet': '.xlsx',
  'text/html': '.html',
  'application/json': '.json',
  'application/zip': '.zip',
};

const TYPES_BY_EXTENSION: ReadonlyMap<string, AttachmentMimeType> = new Map([
  ...Object.entries(EXTENSIONS).map(
    ([type, extension]) => [extension, type as AttachmentMimeType] as const,
  ),
  ['.jpeg', 'image/jpeg'],
  ['.markdown', 'text/markdown'],
  ['.htm', 'text/html'],
]);

/** Other names that operating systems report for allowed types. */
const TYPE_ALIASES: ReadonlyMap<string, AttachmentMimeType> = new Map([
  ['application/x-zip-compressed', 'application/zip'],
  ['application/x-zip', 'application/zip'],
  ['multipart/x-zip', 'application/zip'],
  ['audio/mp3', 'audio/mpeg'],
  ['audio/x-wav', 'audio/wav'],
  ['audio/wave', 'audio/wav'],
  ['audio/vnd.wave', 'audio/wav'],
  ['audio/x-m4a', 'audio/mp4'],
]);

/** The MIME type to attach a file with, or null if it can't be attached. */
export function inferAttachmentMimeType(
  name: string,
  reportedType?: string | null,
): AttachmentMimeType | null {
  const canonical = TYPE_ALIASES.get(reportedType ?? '');
  if (canonical) return canonical;
  const namedType = TYPES_BY_EXTENSION.get(/\.[^.]*$/.exec(name)?.[0].toLowerCase() ?? '') ?? null;
  // Some systems report Markdown as plain text, and CSV by the program that opens it.
  const isMarkdown =
    namedType === 'text/markdown' && (!reportedType || reportedType === 'text/plain');
  const isCsv = namedType === 'text/csv' && reportedType === 'application/vnd.ms-excel';
  if (isMarkdown || isCsv) return namedType;
  return reportedType && isAllowedAttachmentMimeType(reportedType) ? reportedType : namedType;
}

/** Includes the dot. Empty for an unsupported type. */
export const attachmentExtensionForMimeType = (mimeType: string): string =>
  isAllowedAttachmentMimeType(mimeType) ? EXTENSIONS[mimeType] : '';

/** A short label for lists of files, such as "PDF". */
export const artifactTypeLabel = (mimeType: string): string =>
  (
    attachmentExtensionForMimeType(mimeType).slice(1) ||
    mimeType.slice(mimeType.indexOf('/') + 1).slice(0, 6)
  ).toUpperCase();

export const attachmentKindForMimeType = (mimeType: string): 'image' | 'file' =>
  isAttachmentImageMimeType(mimeType) ? 'image' : 'file';

export function messageBlockForArtifact({
  id: artifactId,
  mimeType,
  name,
  size,
}: Pick<Artifact, 'id' | 'mimeType' | 'name' | 'size'>): MessageBlock {
  return isAttachmentImageMimeType(mimeType)
    ? { kind: 'image', artifactId, mimeType, name }
    : { kind: 'file', artifactId, mimeType, name, size };
}

export const attachmentsForThread = <Entry extends { threadKey?: string }>(
  entries: readonly Entry[],
  threadKey: string | null | undefined,
): Entry[] => (threadKey ? entries.filter((entry) => entry.threadKey === threadKey) : []);

export const attachmentsForBot = <Entry extends { botId?: string }>(
  entries: readonly Entry[],
  botId: string | null | undefined,
): Entry[] => (botId ? entries.filter((entry) => entry.botId === botId) : []);
