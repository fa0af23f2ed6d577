import * as v from 'valibot';
import { Id, wholeNumber } from '../shared/fields';

/** An address in an outside chat app that reaches a bot. */
export const MessagingLinkedIdentitySchema = v.object({
  id: Id,
  provider: v.string(),
  address: v.string(),
  botId: Id,
  botName: v.string(),
});
export type MessagingLinkedIdentity = v.InferInput<typeof MessagingLinkedIdentitySchema>;

/** This system's app in the workspace of a team chat. */
export const MessagingInstallationSummarySchema = v.object({
  id: Id,
  provider: v.string(),
  workspaceName: v.string(),
  botId: Id,
  botName: v.optional(v.string()),
});
export type MessagingInstallationSummary = v.InferInput<typeof MessagingInstallationSummarySchema>;

export const MessagingInstallationsStatusSchema = v.object({
  available: v.boolean(),
  personalLinkAvailable: v.optional(v.boolean()),
  installations: v.array(MessagingInstallationSummarySchema),
});
export type MessagingInstallationsStatus = v.InferInput<typeof MessagingInstallationsStatusSchema>;

export const MessagingStatusSchema = v.object({
  enabled: v.boolean(),
  providers: v.array(v.string()),
  /** Where users reach the bridge, by provider. */
  addresses: v.optional(v.record(v.string(), v.string())),
  /** Senders without an account may sign up. */
  openSignup: v.boolean(),
  identities: v.array(MessagingLinkedIdentitySchema),
});
export type MessagingStatus = v.InferInput<typeof MessagingStatusSchema>;

/** A bot in an outside channel. */
export const MessagingChannelMembershipSchema = v.object({
  id: Id,
  channelId: Id,
  identityId: Id,
  provider: v.string(),
  name: v.nullable(v.string()),
  status: v.picklist(['invited', 'approved', 'declined', 'left']),
  memberCount: wholeNumber(0),
});
export type MessagingChannelMembership = v.InferInput<typeof MessagingChannelMembershipSchema>;

/** A link to the bot of another owner. */
export const MessagingAgentConnectionSchema = v.object({
  id: Id,
  peerBotName: v.string(),
  peerOwnerLabel: v.string(),
  status: v.picklist(['pending', 'approved', 'declined', 'revoked']),
  /** The other side asked for it. */
  incoming: v.boolean(),
});
export type MessagingAgentConnection = v.InferInput<typeof MessagingAgentConnectionSchema>;
