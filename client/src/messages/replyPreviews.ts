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

/** What stands for an attachment, or a whole message, that has no words of its own. */
export interface PreviewLabels {
  photo: string;
  attachment: string;
  message: string;
}

/** What a message answers. An update may leave it out: the fallback is what was known before. */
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

/** The line over a reply that tells what it answers. */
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

/** What a reply answers, in one line: the quoted words, else its text, else its attachment. */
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

/** A message in one line. */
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

/** Who wrote a message that came in from an outside chat app. */
export function channelMessageSender(blocks: readonly MessageBlock[]): string | undefined {
  const block = blocks.find((candidate) => candidate.kind === 'channel_message');
  return (block && displayName(block.fromLabel, '')) || undefined;
}

/** Was the reply written on a page, about the page as a whole? */
export const isPageOriginReply = (
  message: Pick<ThreadMessage, 'replyPreview' | 'replyQuote'>,
): boolean => message.replyPreview?.page === true && !message.replyQuote;
