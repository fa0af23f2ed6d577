import { runtimeText, type Translate } from '@wemblix/i18n';
import { ATTACHMENT_MAX_COUNT, attachmentSizeLabel } from '@wemblix/schema/artifacts';
import { newClientId } from '../text/clientId';
import type { PickedAttachment } from './attachmentRules';

/** A file that was not attached. `reason` is an English text, see `formatAttachmentSkip`. */
export interface AttachmentSkip {
  name: string;
  reason: string;
}

export interface AttachmentPickResult {
  attachments: PickedAttachment[];
  skipped: AttachmentSkip[];
}

/** The limits of a message. `pending` is the number of attachments that it already has. */
export interface AttachmentLimits {
  pending: number;
  maxBytes: number;
  maxCount: number;
}

/** A chosen file. `mimeType` is null if its type is unsupported. */
export interface OfferedFile extends Omit<PickedAttachment, 'id' | 'mimeType'> {
  mimeType: string | null;
  size: number;
}

export const UNSUPPORTED_TYPE = 'unsupported type';
export const PERMISSION_DENIED = 'permission denied';
export const COULD_NOT_READ = 'could not read';

export const attachmentCountSkipReason = (maxCount = ATTACHMENT_MAX_COUNT): string =>
  `max ${maxCount} attachments`;

export const attachmentSizeSkipReason = (maxBytes: number): string =>
  `over ${attachmentSizeLabel(maxBytes)}`;

export const base64Size = (text: string): number =>
  Math.floor((text.length * 3) / 4) -
  [text.at(-1), text.at(-2)].filter((end) => end === '=').length;

/** Returns why a file can't be attached, or null if it can. */
export function attachmentSkipReason(
  { size, mimeType }: Pick<OfferedFile, 'size' | 'mimeType'>,
  { pending, maxBytes, maxCount }: AttachmentLimits,
): string | null {
  if (pending >= maxCount) return attachmentCountSkipReason(maxCount);
  if (size > maxBytes) return attachmentSizeSkipReason(maxBytes);
  return mimeType ? null : UNSUPPORTED_TYPE;
}

/**
 * Processes files one by one, so that each counts towards the limit of the next. `read` returns the
 * file, or why it was skipped; it needn't read the content if `hasRoom` is false.
 */
export async function filterPickedAttachments<Chosen>(
  files: readonly Chosen[],
  limits: AttachmentLimits,
  read: (file: Chosen, hasRoom: boolean) => Promise<OfferedFile | AttachmentSkip>,
): Promise<AttachmentPickResult> {
  const attachments: PickedAttachment[] = [];
  const skipped: AttachmentSkip[] = [];
  for (const file of files) {
    const pending = limits.pending + attachments.length;
    const offered = await read(file, pending < limits.maxCount);
    const reason =
      'reason' in offered ? offered.reason : refusalOf(offered, { ...limits, pending });
    if (reason === null) attachments.push(pickedAttachment(offered as OfferedFile));
    else skipped.push({ name: offered.name, reason });
  }
  return { attachments, skipped };
}

/** Empty files are skipped, since the server rejects the whole message for one. */
const refusalOf = (offered: OfferedFile, limits: AttachmentLimits): string | null =>
  attachmentSkipReason(offered, limits) ?? (offered.size === 0 ? COULD_NOT_READ : null);

const pickedAttachment = ({ name, mimeType, contentBase64, previewUri }: OfferedFile) => ({
  id: newClientId(),
  name,
  mimeType: mimeType!,
  contentBase64,
  ...(previewUri && { previewUri }),
});

export function formatAttachmentSkip(
  { name: given, reason }: AttachmentSkip,
  t: Translate,
): string {
  const name = given === 'camera' ? t('Camera') : given;
  const [, limit] = /^over (.+)$/.exec(reason) ?? [];
  if (limit) return t('{name} (over {limit})', { name, limit });
  const [, count] = /^max (\d+) attachments$/.exec(reason) ?? [];
  if (count) return t('{name} (max {count} attachments)', { name, count });
  if (reason === PERMISSION_DENIED) return t('{name} (permission denied)', { name });
  if (reason === UNSUPPORTED_TYPE) return t('{name} (unsupported type)', { name });
  return `${name} (${t(runtimeText(reason))})`;
}
