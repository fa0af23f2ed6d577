import * as v from 'valibot';
import { Id, wholeNumber } from '../shared/fields';
import { cutText } from '../shared/textMeasures';
import { MessageBlock } from './messageBlocks';

export const REPLY_QUOTE_MAX_LENGTH = 2000;

/** Author of a message. */
export const MessageRole = v.picklist(['user', 'bot', 'system']);
export type MessageRole = v.InferInput<typeof MessageRole>;

/** Copy of the original message, stored with the reply. */
export const ReplyPreviewSchema = v.object({
  role: MessageRole,
  /** The reply was sent by a page instead of the chat. */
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
  /** Sequence number in the thread's event stream. */
  seq: wholeNumber(0),
  role: MessageRole,
  blocks: v.array(MessageBlock),
  botId: v.optional(Id),
  replyToMessageId: v.optional(Id),
  replyQuote: v.optional(v.string()),
  replyPreview: v.nullish(ReplyPreviewSchema),
  runId: v.optional(Id),
  /** The voice call that the message belongs to. */
  callId: v.optional(v.string()),
  createdAt: v.string(),
});
export type ThreadMessage = v.InferInput<typeof ThreadMessageSchema>;

/** Partial replies are not stored yet, and external chat apps don't support reactions. */
export const canReactToThreadMessage = ({ id, blocks }: Pick<ThreadMessage, 'id' | 'blocks'>) =>
  !/^(?:progress|subagent):/.test(id) && !blocks.some(({ kind }) => kind === 'channel_message');

/** Truncates the quote of a reply to the maximum length. */
export const truncateReplyQuote = (text: string) => cutText(text, REPLY_QUOTE_MAX_LENGTH);
