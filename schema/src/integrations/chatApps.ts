import * as v from 'valibot';
import { Id, wholeNumber } from '../shared/fields';

/** An account in an external chat app that is linked to a bot. */
export const MessagingLinkedIdentitySchema = v.object({
  id: Id,
  provider: v.string(),
  address: v.string(),
  botId: Id,
  botName: v.string(),
});
export type MessagingLinkedIdentity = v.InferInput<typeof MessagingLinkedIdentitySchema>;

/** An installation in a workspace of a team chat app. */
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
  /** Addresses to which users write, by provider. */
  addresses: v.optional(v.record(v.string(), v.string())),
  /** Whether senders without an account can sign up. */
  openSignup: v.boolean(),
  identities: v.array(MessagingLinkedIdentitySchema),
});
export type MessagingStatus = v.InferInput<typeof MessagingStatusSchema>;

/** A bot that has joined an external channel. */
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

/** A connection to a bot of another user. */
export const MessagingAgentConnectionSchema = v.object({
  id: Id,
  peerBotName: v.string(),
  peerOwnerLabel: v.string(),
  status: v.picklist(['pending', 'approved', 'declined', 'revoked']),
  /** True if the other user has requested the connection. */
  incoming: v.boolean(),
});
export type MessagingAgentConnection = v.InferInput<typeof MessagingAgentConnectionSchema>;
