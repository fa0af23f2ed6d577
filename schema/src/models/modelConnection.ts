import * as v from 'valibot';
import { SettingsScopeSchema, ThinkingLevelSchema } from '../shared/baseTypes';
import { Id, listOf, rules, text, trimmedText, wholeNumber } from '../shared/fields';
import { parsedUrl } from '../shared/webAddress';
import { OPENAI_COMPATIBLE_PROVIDER_ID } from './compatibleServer';
import {
  cloudflareGatewayRoutingId,
  cloudflareModelConfigMessage,
  isCloudflareAiGatewayProvider,
  isCloudflareModelProvider,
} from './gateways';
import { ModelHeadersSchema } from './modelKeys';
import {
  ModelContextLimitsSchema,
  ModelMaxImages,
  ModelMaxTokens,
  modelOutputLeavesInputRoom,
} from './modelLimits';

export const MAX_MODEL_BACKUPS = 10;
export const MAX_ENABLED_MODEL_IDS = 500;
export const MAX_MODEL_CONNECTION_LABEL = 80;
/** Applies to all kinds of connections. */
export const CONNECTION_LABEL_MAX_LENGTH = 80;

/** API protocol of a model server. */
export const ModelApiProtocolSchema = v.picklist([
  'chat-completions',
  'responses',
  'anthropic-messages',
]);
export type ModelApiProtocol = v.InferInput<typeof ModelApiProtocolSchema>;

const ModelId = trimmedText(1, 512);

/** A saved connection to a model provider. Doesn't contain the key. */
export const ModelCredentialSchema = v.object({
  /** Position among the connections of the same provider. */
  preferenceRank: v.optional(wholeNumber(0)),
  ...ModelContextLimitsSchema.entries,
  id: Id,
  provider: v.string(),
  label: v.string(),
  hasKey: v.boolean(),
  isDefault: v.boolean(),
  headerNames: v.optional(v.array(v.string())),
  baseUrl: v.optional(v.string()),
  apiProtocol: v.optional(ModelApiProtocolSchema),
  accountId: v.optional(v.string()),
  gatewayId: v.optional(v.string()),
  modelId: v.optional(v.string()),
  reasoning: v.optional(v.boolean()),
  thinkingLevel: v.nullish(ThinkingLevelSchema),
  maxTokens: v.optional(ModelMaxTokens),
  supportsImages: v.optional(v.boolean()),
  maxImagesPerPrompt: v.optional(ModelMaxImages),
  thinkingLevels: v.optional(v.array(ThinkingLevelSchema)),
  enabledModelIds: v.optional(v.array(v.string())),
  /** Enabled models that support images. */
  visionModelIds: v.optional(v.array(v.string())),
  authKind: v.optional(v.picklist(['api_key', 'oauth', 'openai_compatible'])),
  /** The sign-in to the provider has expired. */
  reconnectRequired: v.optional(v.boolean()),
});
export type ModelCredential = v.InferInput<typeof ModelCredentialSchema>;

export const ModelBackupChoiceSchema = v.object({
  provider: trimmedText(1, 128),
  modelId: ModelId,
});
export type ModelBackupChoice = v.InferInput<typeof ModelBackupChoiceSchema>;

interface ListedChoice {
  provider: string;
  modelId: string;
  credentialId?: string | undefined;
}
const isSameChoice = (a: ListedChoice, b: ListedChoice) =>
  a.provider === b.provider && a.modelId === b.modelId && a.credentialId === b.credentialId;

/** An ordered list of distinct models. */
export const modelChoiceListSchema = <S extends v.GenericSchema<ListedChoice>>(choice: S) =>
  v.pipe(
    listOf(choice, 0, MAX_MODEL_BACKUPS),
    v.checkItems(
      (item, index, list) => list.findIndex((other) => isSameChoice(other, item)) === index,
      'Backup models must be unique',
    ),
  );

/** Fallback models in the order of use. */
export const ModelBackupListSchema = modelChoiceListSchema(ModelBackupChoiceSchema);
export type ModelBackupList = v.InferInput<typeof ModelBackupListSchema>;

/** Id of the connection to change. Absent or null creates a new one. */
export const ModelConnectionTargetSchema = v.nullish(Id);
export const ModelConnectionLabelSchema = trimmedText(1, MAX_MODEL_CONNECTION_LABEL);

/** Creates or updates a connection to a model provider. */
export const ModelConnectInputSchema = v.pipe(
  v.object({
    ...ModelContextLimitsSchema.entries,
    provider: v.string(),
    apiKey: v.optional(v.string()),
    accountId: v.optional(v.string()),
    gatewayId: v.optional(v.string()),
    headers: v.optional(ModelHeadersSchema),
    baseUrl: v.optional(v.string()),
    apiProtocol: v.optional(ModelApiProtocolSchema),
    label: v.optional(v.string()),
    credentialId: ModelConnectionTargetSchema,
    modelId: v.optional(v.string()),
    reasoning: v.optional(v.boolean()),
    thinkingLevel: v.nullish(ThinkingLevelSchema),
    makeDefault: v.optional(v.boolean()),
    scope: v.optional(SettingsScopeSchema),
    /** Null removes the limit. */
    maxTokens: v.nullish(ModelMaxTokens),
    supportsImages: v.optional(v.boolean()),
    maxImagesPerPrompt: v.nullish(ModelMaxImages),
    enabledModelIds: v.optional(listOf(ModelId, 0, MAX_ENABLED_MODEL_IDS)),
  }),
  rules((input, refuse) => {
    const { provider, maxTokens } = input;
    if (!modelOutputLeavesInputRoom(maxTokens, input.contextWindow))
      refuse('Maximum output tokens must leave room for input', 'maxTokens');

    const isBadRoutingId = (id?: string) => id !== undefined && !cloudflareGatewayRoutingId(id);
    if (isCloudflareModelProvider(provider) && isBadRoutingId(input.accountId))
      refuse(cloudflareModelConfigMessage(provider), 'accountId');
    if (isCloudflareAiGatewayProvider(provider) && isBadRoutingId(input.gatewayId))
      refuse(cloudflareModelConfigMessage(provider), 'gatewayId');

    if (provider === OPENAI_COMPATIBLE_PROVIDER_ID) {
      if (!input.baseUrl?.trim())
        refuse('Base URL is required for OpenAI-compatible models', 'baseUrl');
      if (!input.modelId?.trim())
        refuse('Model id is required for OpenAI-compatible models', 'modelId');
      return;
    }
    // An update of the limits contains no key, which keeps the stored one.
    const keyLength = input.apiKey?.trim().length ?? 0;
    if (keyLength < 8 && (keyLength > 0 || maxTokens === undefined))
      refuse('API key must contain at least 8 characters', 'apiKey');
  }),
);
export type ModelConnectInput = v.InferInput<typeof ModelConnectInputSchema>;

/** Whether the user enters a code on the provider's page, or copies one from there. */
export const ModelOAuthSignInModeSchema = v.picklist(['device-code', 'auth-url']);
export type ModelOAuthSignInMode = v.InferInput<typeof ModelOAuthSignInModeSchema>;

const startedSignIn = {
  loginId: v.string(),
  provider: v.string(),
  verificationUri: v.pipe(
    v.string(),
    v.check(
      (address) => parsedUrl(address)?.protocol === 'https:',
      'Expected an HTTPS authorization URL',
    ),
  ),
  expiresInSeconds: wholeNumber(1),
};

/** A started sign-in to a provider. */
export const ModelOAuthBeginSchema = v.variant('mode', [
  v.object({ ...startedSignIn, mode: v.literal('device-code'), userCode: text(1) }),
  v.object({ ...startedSignIn, mode: v.literal('auth-url') }),
]);
export type ModelOAuthBegin = v.InferInput<typeof ModelOAuthBeginSchema>;

/** A model of the catalog. */
export const ModelCatalogEntrySchema = v.object({
  /** "decisions" models can only answer approvals. */
  protocol: v.optional(v.picklist(['chat', 'decisions'])),
  recommended: v.optional(v.boolean()),
  /** Connections that offer the model. */
  credentialIds: v.optional(v.array(v.string())),
  /** The model is included in the service and requires no connection. */
  managed: v.optional(v.boolean()),
  provider: v.string(),
  providerName: v.optional(v.string()),
  id: v.string(),
  label: v.string(),
  /** Authentication methods of the provider. */
  auth: v.optional(v.picklist(['api-key', 'oauth', 'both'])),
  oauthLabel: v.optional(v.string()),
  authHint: v.optional(v.string()),
  /** The sign-in uses the user's subscription with the provider. */
  subscription: v.optional(v.boolean()),
  signIn: v.optional(ModelOAuthSignInModeSchema),
  reasoning: v.optional(v.boolean()),
  thinkingLevels: v.optional(v.array(ThinkingLevelSchema)),
  /** The model supports images as input. */
  images: v.optional(v.boolean()),
  /** Represents a provider whose model is not selected yet. */
  placeholder: v.optional(v.boolean()),
  /** The provider can list its models, using the user's key. */
  catalogProbe: v.optional(v.boolean()),
  /** The model supports live voice calls. */
  live: v.optional(v.literal(true)),
});
export type ModelCatalogEntry = v.InferInput<typeof ModelCatalogEntrySchema>;

/** Trims a model id. Returns null if it is empty, or the string form of an absent value. */
export function usableModelId(value: unknown): string | null {
  const id = typeof value === 'string' ? value.trim() : '';
  return ['', 'null', 'undefined'].includes(id) ? null : id;
}
