import * as v from 'valibot';
import { Id, wholeNumber } from '../shared/fields';
import { cutText } from '../shared/textMeasures';
import { MessageBlock } from './messageBlocks';

export const REPLY_QUOTE_MAX_LENGTH = 2000;

/** Who wrote a message. */
export const MessageRole = v.picklist(['user', 'bot', 'system']);
export type MessageRole = v.InferInput<typeof MessageRole>;

/** What the message replied to looked like, kept with the reply. */
export const ReplyPreviewSchema = v.object({
  role: MessageRole,
  /** The reply was sent from a page rather than from the chat. */
  page: v.optional(v.literal(true)),
  botId: v.optional(Id),
  text: v.string(),
  attachment: v.optional(
    v.object({
      kind: v.picklist(['image', 'file']),
      artifactId: Id,
      mimeType: v.string(),
      name: v.string(),
    }),
  ),
});
export type ReplyPreview = v.InferInput<typeof ReplyPreviewSchema>;

export const ThreadMessageSchema = v.object({
  id: Id,
  threadId: Id,
  /** The place in the thread's sequence of events. */
  seq: wholeNumber(0),
  role: MessageRole,
  blocks: v.array(MessageBlock),
  botId: v.optional(Id),
  replyToMessageId: v.optional(Id),
  replyQuote: v.optional(v.string()),
  replyPreview: v.nullish(ReplyPreviewSchema),
  runId: v.optional(Id),
  /** The voice call during which it was said. */
  callId: v.optional(v.string()),
  createdAt: v.string(),
});
export type ThreadMessage = v.InferInput<typeof ThreadMessageSchema>;

/** Live messages of a working bot are no durable history, and outside apps take no reactions. */
export const canReactToThreadMessage = ({ id, blocks }: Pick<ThreadMessage, 'id' | 'blocks'>) =>
  !/^(?:progress|subagent):/.test(id) && !blocks.some(({ kind }) => kind === 'channel_message');

/** What a reply quotes, cut to the length that the server takes. */
export const truncateReplyQuote = (text: string) => cutText(text, REPLY_QUOTE_MAX_LENGTH);
