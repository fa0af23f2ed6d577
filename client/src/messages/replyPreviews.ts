import {
  type MessageBlock,
  type ReplyPreview,
  ReplyPreviewSchema,
  type ThreadMessage,
} from '@wemblix/schema/thread';
import * as v from 'valibot';
import { plainTextFromMarkdown } from '../markdown/plainText';
import { displayName } from '../server/displayIdentity';

type ReplyFields = Pick<ThreadMessage, 'replyToMessageId' | 'replyQuote' | 'replyPreview'>;
export type ReplyAttachment = NonNullable<ReplyPreview['attachment']>;

/** Labels for attachments, and for messages without text. */
export interface PreviewLabels {
  photo: string;
  attachment: string;
  message: string;
}

/** The reply fields of a message. An update may omit them: `fallback` has the previous values. */
export function replyMetadata(
  source: { [Field in keyof ReplyFields]?: unknown },
  fallback: Partial<ReplyFields> = {},
): Partial<ReplyFields> {
  const { replyToMessageId, replyQuote, replyPreview } = source;
  return {
    replyToMessageId:
      typeof replyToMessageId === 'string' ? replyToMessageId : fallback.replyToMessageId,
    replyQuote: typeof replyQuote === 'string' ? replyQuote : fallback.replyQuote,
    replyPreview:
      replyPreview === null || v.is(ReplyPreviewSchema, replyPreview)
        ? replyPreview
        : fallback.replyPreview,
  };
}

const inOneLine = (text: string) => text.replace(/\s+/g, ' ');
const firstLine = (text: string) => text.split(/\r?\n/, 1)[0] ?? '';

/** The line above a reply that shows what it answers. */
export const replyLineText = (
  quote: string | null | undefined,
  text?: string | null,
  fallback?: string | null,
): string => (quote ? inOneLine(quote) : firstLine(text || fallback || ''));

export function replyAttachment(blocks: readonly MessageBlock[]): ReplyAttachment | undefined {
  const block =
    blocks.find((candidate) => candidate.kind === 'image') ??
    blocks.find((candidate) => candidate.kind === 'file');
  if (!block) return undefined;
  const { kind, artifactId, mimeType, name } = block;
  return { kind, artifactId, mimeType, name };
}

const attachmentLabel = (
  attachment: ReplyAttachment | null | undefined,
  labels: Pick<PreviewLabels, 'photo' | 'attachment'>,
): string => (attachment?.kind === 'image' ? labels.photo : attachment?.name || labels.attachment);

/** The message that a reply answers, in one line: the quote, else the text, else the attachment. */
export function replyLabel(
  quote: string | null | undefined,
  text: string | null | undefined,
  attachment: ReplyAttachment | null | undefined,
  labels: Pick<PreviewLabels, 'photo' | 'attachment'>,
): string {
  const isImageName =
    attachment?.kind === 'image' &&
    !text &&
    (quote === attachment.name || quote === `[image: ${attachment.name}]`);
  if (quote && !isImageName) return inOneLine(quote);
  return firstLine(text || attachmentLabel(attachment, labels));
}

/** Summarizes a message in one line. */
export function previewMessageText(
  { role, blocks }: Pick<ThreadMessage, 'role' | 'blocks'>,
  labels: PreviewLabels,
): string {
  const pieces = blocks.map((block) => {
    if (block.kind === 'channel_message') return block.text;
    if (block.kind !== 'text') return '';
    return role === 'bot' ? plainTextFromMarkdown(block.text) : block.text;
  });
  const text = pieces.filter(Boolean).join(' ').trim();
  if (text) return text;
  const attachment = replyAttachment(blocks);
  return attachment ? attachmentLabel(attachment, labels) : labels.message;
}

/** The name of the sender of a message from a chat app. */
export function channelMessageSender(blocks: readonly MessageBlock[]): string | undefined {
  const block = blocks.find((candidate) => candidate.kind === 'channel_message');
  return (block && displayName(block.fromLabel, '')) || undefined;
}

/** Whether the reply was written on a page and refers to the whole page. */
export const isPageOriginReply = (
  message: Pick<ThreadMessage, 'replyPreview' | 'replyQuote'>,
): boolean => message.replyPreview?.page === true && !message.replyQuote;
