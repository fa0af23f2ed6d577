import { ATTACHMENT_MAX_COUNT, attachmentSizeLabel } from '@wemblix/schema/artifacts';
import { newClientId } from '../text/clientId';
import type { PickedAttachment } from './attachmentRules';

/** A file that was left out. The reason is an English text, made of the words below. */
export interface AttachmentSkip {
  name: string;
  reason: string;
}

export interface AttachmentPickResult {
  attachments: PickedAttachment[];
  skipped: AttachmentSkip[];
}

/** How much a message takes, and how many attachments already wait for it. */
export interface AttachmentLimits {
  pending: number;
  maxBytes: number;
  maxCount: number;
}

/** A file that was chosen; without a type that can be attached when none was recognised. */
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

/** How many bytes a text in base64 stands for. */
export const base64Size = (text: string): number =>
  Math.floor((text.length * 3) / 4) -
  [text.at(-1), text.at(-2)].filter((end) => end === '=').length;

/** Why a file can't go along; null when it can. */
export function attachmentSkipReason(
  { size, mimeType }: Pick<OfferedFile, 'size' | 'mimeType'>,
  { pending, maxBytes, maxCount }: AttachmentLimits,
): string | null {
  if (pending >= maxCount) return attachmentCountSkipReason(maxCount);
  if (size > maxBytes) return attachmentSizeSkipReason(maxBytes);
  return mimeType ? null : UNSUPPORTED_TYPE;
}

/**
 * Takes files one after the other, so that each finds counted what was accepted before it. `read`
 * gives a file, or why it is left out; without room it need not look into it.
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

/** The server refuses the whole message for an empty file. */
const refusalOf = (offered: OfferedFile, limits: AttachmentLimits): string | null =>
  attachmentSkipReason(offered, limits) ?? (offered.size === 0 ? COULD_NOT_READ : null);

const pickedAttachment = ({ name, mimeType, contentBase64, previewUri }: OfferedFile) => ({
  id: newClientId(),
  name,
  mimeType: mimeType!,
  contentBase64,
  ...(previewUri && { previewUri }),
});

type Translate = (text: string, params?: Record<string, string>) => string;

/** What the user reads of a file that was left out. */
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
  return `${name} (${t(reason)})`;
}
