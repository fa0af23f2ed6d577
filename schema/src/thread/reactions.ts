import * as v from 'valibot';
import { trimmedText } from '../shared/fields';

/** In the order in which pickers show them. The heart needs its emoji variation selector. */
export const MESSAGE_REACTIONS = ['👍', '👎', '❤️', '😂', '🎉', '😮'] as const;
export const MessageReactionSchema = v.picklist(MESSAGE_REACTIONS);
export type MessageReaction = v.InferInput<typeof MessageReactionSchema>;

export const CONTENT_REPORT_REASONS = [
  'harassment',
  'hate',
  'sexual',
  'violence',
  'spam',
  'other',
] as const;
export const ContentReportReasonSchema = v.picklist(CONTENT_REPORT_REASONS);
export type ContentReportReason = v.InferInput<typeof ContentReportReasonSchema>;

/** What may be reported; a "sender" writes from an outside chat app. */
export const CONTENT_REPORT_TARGETS = ['page', 'message', 'user', 'sender', 'connection'] as const;
export const ContentReportTargetSchema = v.picklist(CONTENT_REPORT_TARGETS);
export type ContentReportTarget = v.InferInput<typeof ContentReportTargetSchema>;

export const SAFETY_BLOCK_TARGETS = ['user', 'sender', 'connection'] as const;
export const SafetyBlockTargetSchema = v.picklist(SAFETY_BLOCK_TARGETS);
export type SafetyBlockTarget = v.InferInput<typeof SafetyBlockTargetSchema>;

const TARGET_ID_MAX_LENGTH = 200;
const TargetId = trimmedText(1, TARGET_ID_MAX_LENGTH);

export const ContentReportInputSchema = v.strictObject({
  targetKind: ContentReportTargetSchema,
  targetId: TargetId,
  reason: ContentReportReasonSchema,
  detail: v.optional(trimmedText(0, 500)),
});
export type ContentReportInput = v.InferInput<typeof ContentReportInputSchema>;

/** Whom to block or unblock. */
export const SafetyBlockInputSchema = v.strictObject({
  targetKind: SafetyBlockTargetSchema,
  targetId: TargetId,
});
export type SafetyBlockInput = v.InferInput<typeof SafetyBlockInputSchema>;

/** A block in force; its key is the user's id or the sender's `senderBlockKey`. */
export const SafetyBlockSchema = v.strictObject({
  targetKind: v.picklist(['user', 'sender']),
  targetKey: TargetId,
});
export type SafetyBlock = v.InferInput<typeof SafetyBlockSchema>;

/** A report as the operator reviews it, with the content as it was when reported. */
export const StoredContentReportSchema = v.strictObject({
  id: v.string(),
  targetKind: v.picklist(['page', 'message', 'user', 'sender']),
  targetId: v.string(),
  reason: ContentReportReasonSchema,
  detail: v.string(),
  excerpt: v.string(),
  status: v.picklist(['open', 'actioned', 'dismissed']),
  createdAt: v.string(),
});
export type StoredContentReport = v.InferInput<typeof StoredContentReportSchema>;

/** The name under which a sender of an outside chat app is reported and blocked. */
export const senderBlockKey = (provider: string, address: string) =>
  `${provider}:${address}`.slice(0, TARGET_ID_MAX_LENGTH);
