// The security log of the server and the audit log of an organization.
import * as v from 'valibot';
import { IsoDate, number, text, wholeNumber } from '../shared/fields';

/**
 * The schema and the type are both derived from this list, so a new event type is added here
 * alone. Removing one makes stored events of that type fail SecurityEventSchema.
 */
export const SECURITY_EVENT_TYPES = [
  'auth.sign_up',
  'auth.sign_up.failed',
  'auth.sign_in',
  'auth.sign_in.failed',
  'auth.sign_out',
  'auth.session.revoked',
  'auth.password.changed',
  'auth.passkey.added',
  'auth.passkey.changed',
  'auth.passkey.removed',
  'auth.account.deleted',
  'auth.identity.confirmed',
  'credential.created',
  'credential.changed',
  'credential.deleted',
  'credential.revealed',
  'device.paired',
  'device.tied',
  'device.revoked',
  'deployment.settings.changed',
  'approval.decided',
  'approval.policy.changed',
  'egress.refused',
  'rate_limit.hit',
] as const;
export const SecurityEventTypeSchema = v.picklist(SECURITY_EVENT_TYPES);
export type SecurityEventType = v.InferInput<typeof SecurityEventTypeSchema>;

/** Additional details of an event. Values can't be nested. */
export const SecurityEventMetadataSchema = v.record(
  v.string(),
  v.nullable(v.union([v.string(), number, v.boolean()])),
);
export type SecurityEventMetadata = v.InferInput<typeof SecurityEventMetadataSchema>;

export const SecurityEventSchema = v.object({
  id: v.string(),
  type: SecurityEventTypeSchema,
  userId: v.nullable(v.string()),
  spaceId: v.nullable(v.string()),
  ip: v.nullable(v.string()),
  userAgent: v.nullable(v.string()),
  metadata: SecurityEventMetadataSchema,
  createdAt: v.string(),
});
export type SecurityEvent = v.InferInput<typeof SecurityEventSchema>;

/**
 * Shared by the user, space, actor and action filters and by the cursors of both lists. Leaving it
 * out means no restriction, or the first page in the case of a cursor.
 */
const filter = v.optional(text(0, 128));
/**
 * A missing limit becomes 100 during parsing. Values outside 1 to 500 are rejected, not clamped,
 * so 501 is an error.
 */
const limit = v.optional(wholeNumber(1, 500), 100);

export const SecurityEventListInputSchema = v.object({
  type: v.optional(SecurityEventTypeSchema),
  ip: v.optional(text(0, 64)),
  userId: filter,
  cursor: filter,
  limit,
});
/**
 * This is the type before parsing, in which limit is optional. After parsing it is always a
 * number.
 */
export type SecurityEventListInput = v.InferInput<typeof SecurityEventListInputSchema>;

export const AUDIT_ACTOR_TYPES = ['user', 'bot', 'system'] as const;
export const AuditActorTypeSchema = v.picklist(AUDIT_ACTOR_TYPES);
export type AuditActorType = v.InferInput<typeof AuditActorTypeSchema>;

export const AUDIT_OUTCOMES = ['success', 'failure', 'denied'] as const;
export const AuditOutcomeSchema = v.picklist(AUDIT_OUTCOMES);
export type AuditOutcome = v.InferInput<typeof AuditOutcomeSchema>;

/**
 * The same schema object under a second name, so a change to the metadata of security events also
 * applies to audit events.
 */
export const AuditEventMetadataSchema = SecurityEventMetadataSchema;

/**
 * Action is a free string, unlike the type of a security event, so new actions need no change
 * here. The actor and outcome are limited to their lists.
 */
export const AuditEventSchema = v.object({
  id: v.string(),
  createdAt: v.string(),
  organizationId: v.string(),
  spaceId: v.nullable(v.string()),
  spaceName: v.nullable(v.string()),
  actorType: AuditActorTypeSchema,
  actorId: v.nullable(v.string()),
  actorLabel: v.nullable(v.string()),
  action: v.string(),
  targetType: v.nullable(v.string()),
  targetId: v.nullable(v.string()),
  targetLabel: v.nullable(v.string()),
  outcome: AuditOutcomeSchema,
  runId: v.nullable(v.string()),
  threadId: v.nullable(v.string()),
  ip: v.nullable(v.string()),
  userAgent: v.nullable(v.string()),
  metadata: AuditEventMetadataSchema,
});
export type AuditEvent = v.InferInput<typeof AuditEventSchema>;

/**
 * Kept apart from paging, so that the same conditions can be used without a cursor and limit. The
 * list input below spreads these entries and adds both.
 */
export const AuditEventFilterSchema = v.object({
  from: v.optional(IsoDate),
  to: v.optional(IsoDate),
  spaceId: filter,
  actorId: filter,
  action: filter,
});
export type AuditEventFilter = v.InferInput<typeof AuditEventFilterSchema>;

export const AuditEventListInputSchema = v.object({
  ...AuditEventFilterSchema.entries,
  cursor: filter,
  limit,
});
export type AuditEventListInput = v.InferInput<typeof AuditEventListInputSchema>;

/**
 * A null nextCursor ends the list and must not be sent back, since the cursor of the input can be
 * absent but not null. Other cursors have to fit its limit of 128 characters to be accepted.
 */
export const AuditEventPageSchema = v.object({
  events: v.array(AuditEventSchema),
  nextCursor: v.nullable(v.string()),
});
export type AuditEventPage = v.InferInput<typeof AuditEventPageSchema>;
