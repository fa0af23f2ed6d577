import {
  type Artifact,
  type ATTACHMENT_ALLOWED_MIME_TYPES,
  ATTACHMENT_COUNT_CEILING,
  ATTACHMENT_MAX_BYTES,
  ATTACHMENT_MAX_COUNT,
  attachmentSizeLabel,
  isAllowedAttachmentMimeType,
  isAttachmentImageMimeType,
} from '@wemblix/schema/artifacts';
import { MessageError } from '@wemblix/schema/shared';
import type { MessageBlock } from '@wemblix/schema/thread';

import { bytesOfBase64 } from '../text';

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

// Not used by the app: validation on the receiving side.

/** A rejected attachment. The message can be translated. */
export class AttachmentValidationError extends MessageError {
  // The base class types `name` as its own literal.
  override readonly name = 'AttachmentValidationError' as string as 'MessageError';
}

export function validateAttachmentMimeType(
  mimeType: string,
): asserts mimeType is AttachmentMimeType {
  if (!isAllowedAttachmentMimeType(mimeType))
    throw new AttachmentValidationError('Unsupported attachment type: {mimeType}', { mimeType });
}

/** Checks the size before decoding. */
export function decodeAttachmentBase64(text: string, maxBytes = ATTACHMENT_MAX_BYTES): Uint8Array {
  const isTooLarge = () =>
    new AttachmentValidationError('Attachment exceeds the {size} limit', {
      size: attachmentSizeLabel(maxBytes),
    });
  const content = text.trim();
  if (!content) throw new AttachmentValidationError('Attachment content is empty');
  if (content.length > 4 * Math.ceil(maxBytes / 3)) throw isTooLarge();
  if (content.length % 4 !== 0 || !/^[a-z\d+/]+={0,2}$/i.test(content))
    throw new AttachmentValidationError('Attachment content is not valid base64');
  const bytes = bytesOfBase64(content);
  if (bytes.length > maxBytes) throw isTooLarge();
  return bytes;
}

type Environment = Readonly<Record<string, string | undefined>>;

export function attachmentCountFromEnv(env: Environment): number {
  const count = numberFromEnv(env, 'MAX_ATTACHMENTS_PER_MESSAGE', ATTACHMENT_COUNT_CEILING);
  if (count === null)
    throw new Error(
      `MAX_ATTACHMENTS_PER_MESSAGE must be an integer from 1 to ${ATTACHMENT_COUNT_CEILING}`,
    );
  return count ?? ATTACHMENT_MAX_COUNT;
}

const BYTES_PER_MIB = 1024 * 1024;
/** Twice this many bytes is still a safe integer. */
const MAX_UPLOAD_SIZE_MIB = 4_294_967_295;

export function uploadSizeFromEnv(env: Environment): number {
  const size = numberFromEnv(env, 'MAX_UPLOAD_SIZE_MB', MAX_UPLOAD_SIZE_MIB);
  if (size === null)
    throw new Error(
      'MAX_UPLOAD_SIZE_MB must be a positive integer number of MiB within the safe byte range',
    );
  return size === undefined ? ATTACHMENT_MAX_BYTES : size * BYTES_PER_MIB;
}

/** Undefined if the variable is not set, null if it is no integer from 1 to `max`. */
function numberFromEnv(env: Environment, name: string, max: number): number | null | undefined {
  const text = env[name]?.trim();
  if (!text) return undefined;
  const value = /^\d+$/.test(text) ? Number(text) : 0;
  return value >= 1 && value <= max ? value : null;
}
