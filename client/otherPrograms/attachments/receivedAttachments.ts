// Validation on the receiving side.
import {
  type ATTACHMENT_ALLOWED_MIME_TYPES,
  ATTACHMENT_COUNT_CEILING,
  ATTACHMENT_MAX_BYTES,
  ATTACHMENT_MAX_COUNT,
  attachmentSizeLabel,
  isAllowedAttachmentMimeType,
} from '@wemblix/schema/artifacts';
import { MessageError } from '@wemblix/schema/shared';
import { bytesOfBase64 } from '../../src/text';

type AttachmentMimeType = (typeof ATTACHMENT_ALLOWED_MIME_TYPES)[number];

/** A rejected attachment. The message can be translated. */
export class AttachmentValidationError extends MessageError {
  // The base class types `name` as its own literal.
  override readonly name = 'AttachmentValidationError' as string as 'MessageError';
}

/**
 * Returns nothing: after a call that doesn't throw, the compiler treats the caller's string as an
 * allowed type.
 */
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
  // Trimming comes first so that surrounding whitespace doesn't count towards the length.
  // Whitespace inside the content still fails the pattern.
  const content = text.trim();
  if (!content) throw new AttachmentValidationError('Attachment content is empty');
  // Each started group of 3 bytes takes 4 characters, so a limit of 10 bytes permits 16.
  if (content.length > 4 * Math.ceil(maxBytes / 3)) throw isTooLarge();
  // Both tests are needed: "QQ" fits the pattern but has the wrong length, while "Q===" has the
  // right length but too much padding.
  if (content.length % 4 !== 0 || !/^[a-z\d+/]+={0,2}$/i.test(content))
    throw new AttachmentValidationError('Attachment content is not valid base64');
  const bytes = bytesOfBase64(content);
  // The length limit is rounded up to whole groups: with a limit of 10 bytes, 16 unpadded
  // characters pass it but decode to 12 bytes.
  if (bytes.length > maxBytes) throw isTooLarge();
  return bytes;
}

type Environment = Readonly<Record<string, string | undefined>>;

export function attachmentCountFromEnv(env: Environment): number {
  const count = numberFromEnv(env, 'MAX_ATTACHMENTS_PER_MESSAGE', ATTACHMENT_COUNT_CEILING);
  // Null must be handled before the `??` below, which would otherwise turn an invalid setting into
  // the default.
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
  // The default is already in bytes; only the configured value is in MiB.
  return size === undefined ? ATTACHMENT_MAX_BYTES : size * BYTES_PER_MIB;
}

/** Undefined if the variable is not set, null if it is no integer from 1 to `max`. */
function numberFromEnv(env: Environment, name: string, max: number): number | null | undefined {
  // A variable that holds only whitespace counts as not set.
  const text = env[name]?.trim();
  if (!text) return undefined;
  // Text with a sign, point or exponent becomes 0, which is below the range and so gives null.
  const value = /^\d+$/.test(text) ? Number(text) : 0;
  return value >= 1 && value <= max ? value : null;
}
