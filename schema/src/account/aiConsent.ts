import * as v from 'valibot';
import { SettingsScopeSchema } from '../shared/baseTypes';
import { WebAddress } from '../shared/webAddress';

export const AI_DISCLOSURE_VERSION = '2026-09-14';

/** Purpose for which an external AI service receives data. */
export const AiDataUseSchema = v.picklist(['model', 'voice', 'memory']);
export type AiDataUse = v.InferInput<typeof AiDataUseSchema>;

export const AI_DATA_DISCLOSURES = {
  model:
    'Messages, chat history, bot instructions, memories, attachments, screenshots and connected-app content are sent to run your bots, including routines.',
  voice:
    'Your recordings are sent for transcription, and text you play is sent to generate speech.',
  memory:
    'Conversation summaries, memories, searches and bot and Space IDs are sent to store and recall context.',
} as const satisfies Record<AiDataUse, string>;

/** Filters the returned recipients, for example by bot or by purpose. */
export const AiConsentQuerySchema = v.optional(
  v.object({
    botId: v.optional(v.string()),
    groupId: v.optional(v.string()),
    routineId: v.optional(v.string()),
    uses: v.optional(v.array(AiDataUseSchema)),
    voicePurpose: v.optional(v.literal('call')),
    settingsScope: v.optional(SettingsScopeSchema),
  }),
  {},
);
export type AiConsentQuery = v.InferInput<typeof AiConsentQuerySchema>;

/** An external service that receives data, with the user's consent. */
export const AiRecipientSchema = v.object({
  key: v.string(),
  name: v.string(),
  use: AiDataUseSchema,
  detail: v.string(),
  privacyUrl: v.optional(WebAddress),
  allowed: v.boolean(),
});
export type AiRecipient = v.InferInput<typeof AiRecipientSchema>;

export const AiConsentStatusSchema = v.object({
  scope: v.string(),
  version: v.string(),
  recipients: v.array(AiRecipientSchema),
  privacyUrl: v.optional(WebAddress),
});
export type AiConsentStatus = v.InferInput<typeof AiConsentStatusSchema>;

/** Error message of calls that require a consent the user has not given. */
export const AI_CONSENT_REQUIRED = 'Review AI data sharing in Account settings before continuing.';
