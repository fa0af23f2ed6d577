import * as v from 'valibot';
import { SettingsScopeSchema } from '../shared/baseTypes';
import { WebAddress } from '../shared/webAddress';

export const AI_DISCLOSURE_VERSION = '2026-09-14';

/** What an outside AI service gets data for. */
export const AiDataUseSchema = v.picklist(['model', 'voice', 'memory']);
export type AiDataUse = v.InferInput<typeof AiDataUseSchema>;

export const AI_DATA_DISCLOSURES: Readonly<Record<AiDataUse, string>> = {
  model:
    'Messages, chat history, bot instructions, memories, attachments, screenshots and connected-app content are sent to run your bots, including routines.',
  voice:
    'Your recordings are sent for transcription, and text you play is sent to generate speech.',
  memory:
    'Conversation summaries, memories, searches and bot and Space IDs are sent to store and recall context.',
};

/** Whose recipients are asked for. */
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

/** A service that would get data, and whether the user allowed it. */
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

/** The failure of a call for which the user declined to share data. */
export const AI_CONSENT_REQUIRED = 'Review AI data sharing in Account settings before continuing.';
