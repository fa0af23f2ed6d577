import * as v from 'valibot';
import { trimmedText } from '../shared/fields';

/** In display order. The heart requires the emoji variation selector. */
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

/** Content that can be reported. A "sender" is a user of an external chat app. */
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

/** The user or sender to block or unblock. */
export const SafetyBlockInputSchema = v.strictObject({
  targetKind: SafetyBlockTargetSchema,
  targetId: TargetId,
});
export type SafetyBlockInput = v.InferInput<typeof SafetyBlockInputSchema>;

/** An active block. `key` is a user id or a `senderBlockKey`. */
export const SafetyBlockSchema = v.strictObject({
  targetKind: v.picklist(['user', 'sender']),
  targetKey: TargetId,
});
export type SafetyBlock = v.InferInput<typeof SafetyBlockSchema>;

/** A report for review by the operator. Contains the content at the time of the report. */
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

/** Key of an external sender in reports and blocks. */
export const senderBlockKey = (provider: string, address: string) =>
  `${provider}:${address}`.slice(0, TARGET_ID_MAX_LENGTH);
