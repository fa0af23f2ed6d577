import type { Me } from '../account/me';
import { isOneOf } from '../shared/lists';

const MIB = 1024 * 1024;

/** Default limits, unless the user's record contains others. */
export const ATTACHMENT_MAX_BYTES = 10 * MIB;
export const ATTACHMENT_MAX_COUNT = 4;
/** Upper bound for all settings of the limit. */
export const ATTACHMENT_COUNT_CEILING = 100;
export const ATTACHMENT_MAX_BASE64_LENGTH = 4 * Math.ceil(ATTACHMENT_MAX_BYTES / 3);

/** Images are resized before upload: longer edge in pixels, and quality. */
export const ATTACHMENT_IMAGE_MAX_EDGE = 1600;
export const ATTACHMENT_IMAGE_QUALITY = 0.7;

export const ARTIFACT_NAME_MAX_LENGTH = 255;
export const ARTIFACT_DESCRIPTION_MAX_LENGTH = 280;

/** Uploads to a bot's computer. Files above the threshold are sent in chunks. */
export const COMPUTER_UPLOAD_PATH = '/api/computer/upload';
export const COMPUTER_UPLOAD_SESSIONS_PATH = '/api/computer/upload/sessions';
export const COMPUTER_UPLOAD_CHUNK_BYTES = 4 * MIB;
export const COMPUTER_UPLOAD_CHUNK_THRESHOLD_BYTES = 8 * MIB;
export const COMPUTER_UPLOAD_NAME_HEADER = 'x-wemblet-file-name';

export const ATTACHMENT_IMAGE_MIME_TYPES = [
  'image/jpeg',
  'image/png',
  'image/webp',
  'image/gif',
] as const;
export const ATTACHMENT_AUDIO_MIME_TYPES = [
  'audio/mpeg',
  'audio/wav',
  'audio/ogg',
  'audio/mp4',
] as const;
export const ATTACHMENT_FILE_MIME_TYPES = [
  ...ATTACHMENT_AUDIO_MIME_TYPES,
  'video/mp4',
  'application/pdf',
  'text/plain',
  'text/markdown',
  'text/csv',
  'application/vnd.ms-excel',
  'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
  'text/html',
  'application/json',
  'application/zip',
] as const;
export const ATTACHMENT_ALLOWED_MIME_TYPES = [
  ...ATTACHMENT_IMAGE_MIME_TYPES,
  ...ATTACHMENT_FILE_MIME_TYPES,
] as const;

const TEXT_LIKE_MIME_TYPES = [
  'application/json',
  'application/xml',
  'application/yaml',
  'application/x-yaml',
  'application/javascript',
  'application/x-sh',
  'application/sql',
];

export const isAttachmentImageMimeType = isOneOf(ATTACHMENT_IMAGE_MIME_TYPES);
export const isAttachmentAudioMimeType = isOneOf(ATTACHMENT_AUDIO_MIME_TYPES);
export const isAllowedAttachmentMimeType = isOneOf(ATTACHMENT_ALLOWED_MIME_TYPES);

export const attachmentMaxBytes = (me?: Pick<Me, 'maxUploadSizeBytes'> | null) =>
  me?.maxUploadSizeBytes ?? ATTACHMENT_MAX_BYTES;
export const attachmentMaxCount = (me?: Pick<Me, 'maxAttachmentsPerMessage'> | null) =>
  me?.maxAttachmentsPerMessage ?? ATTACHMENT_MAX_COUNT;

/** Unrounded size for messages about the limit. */
export const attachmentSizeLabel = (bytes: number) => `${bytes / MIB} MiB`;

export type ArtifactPreviewKind = 'html' | 'markdown' | 'pdf' | 'image' | 'video' | 'text' | 'none';

/** The MIME type may contain parameters and uppercase letters. */
export function artifactPreviewKind(mimeType: string): ArtifactPreviewKind {
  const type = mimeType.replace(/;.*/s, '').trim().toLowerCase();
  if (type === 'text/html') return 'html';
  if (type === 'text/markdown') return 'markdown';
  if (type === 'application/pdf') return 'pdf';
  if (isAttachmentImageMimeType(type)) return 'image';
  if (type === 'video/mp4') return 'video';
  return type.startsWith('text/') || TEXT_LIKE_MIME_TYPES.includes(type) ? 'text' : 'none';
}

/** Does the message contain a non-blank text or an attachment? */
export const validateThreadsSendInput = (input: {
  text?: string | undefined;
  artifactIds?: readonly string[] | undefined;
}) => !!input.text?.trim() || !!input.artifactIds?.length;
