import * as v from 'valibot';
import { TEAM_CHAT_RULES_MAX_LENGTH } from '../bots/bot';
import { Id, rules, text, trimmedText, wholeNumber } from '../shared/fields';

/**
 * How a bot handles messages of an automated sender: ignores them, summarizes them at regular
 * intervals, treats them as tasks, or treats them like messages of a person.
 */
export const AutomatedSenderPolicyModeSchema = v.picklist(['ignore', 'rollup', 'action', 'user']);
export type AutomatedSenderPolicyMode = v.InferInput<typeof AutomatedSenderPolicyModeSchema>;

export const AutomatedSenderPolicySchema = v.pipe(
  v.object({
    name: trimmedText(1, 120),
    mode: AutomatedSenderPolicyModeSchema,
    rollupHours: v.optional(wholeNumber(1, 720)),
  }),
  rules(({ mode, rollupHours }, refuse) => {
    if (mode === 'rollup' && rollupHours === undefined)
      refuse('Rollup policies require a frequency', 'rollupHours');
  }),
);
export type AutomatedSenderPolicy = v.InferInput<typeof AutomatedSenderPolicySchema>;

/** Policies by sender id. */
export const AutomatedSenderPoliciesSchema = v.pipe(
  v.record(trimmedText(1, 200), AutomatedSenderPolicySchema),
  v.maxEntries(50, 'At most 50 automated sender policies are allowed'),
);
export type AutomatedSenderPolicies = v.InferInput<typeof AutomatedSenderPoliciesSchema>;

export const AutomatedSenderSchema = v.object({ id: text(1, 200), name: text(1, 120) });
export type AutomatedSender = v.InferInput<typeof AutomatedSenderSchema>;

/** Settings for replies in one external conversation. Null uses the setting of the bot. */
export const ExternalConversationPolicySchema = v.object({
  teamChatAmbientEnabled: v.nullable(v.boolean()),
  teamChatRules: v.nullable(text(0, TEAM_CHAT_RULES_MAX_LENGTH)),
  automatedSenderPolicies: AutomatedSenderPoliciesSchema,
});
export type ExternalConversationPolicy = v.InferInput<typeof ExternalConversationPolicySchema>;

export const UpdateExternalConversationPolicyInput = v.object({
  ...ExternalConversationPolicySchema.entries,
  externalConversationId: Id,
});
export type UpdateExternalConversationPolicyInput = v.InferInput<
  typeof UpdateExternalConversationPolicyInput
>;

/** A conversation in an external chat app that includes a bot. */
export const ExternalConversationSchema = v.object({
  id: Id,
  spaceId: Id,
  botId: Id,
  /** Id of the chat app. */
  provider: v.string(),
  displayName: v.nullable(v.string()),
  participantNames: v.array(v.string()),
  teamChatAmbientEnabled: v.nullable(v.boolean()),
  teamChatRules: v.nullable(v.string()),
  automatedSenderPolicies: AutomatedSenderPoliciesSchema,
  automatedSenders: v.array(AutomatedSenderSchema),
  threadId: Id,
  preview: v.string(),
  unread: v.boolean(),
  updatedAt: v.string(),
});
export type ExternalConversation = v.InferInput<typeof ExternalConversationSchema>;
