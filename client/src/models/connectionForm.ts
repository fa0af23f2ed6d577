/*
 * Converts between saved connections and the form. `connectionFormModelId` and
 * `connectionFormFields` produce the initial values, and `modelConnectRequest` turns the edited
 * form into a request, or says that it is incomplete or which field is invalid. Custom servers and
 * catalog providers take separate paths there, because they require different fields. After a lost
 * response, `isRequestedConnection` compares such a request with listed connections to find the
 * one it created. Nothing here sends or stores data.
 */
import type { Me } from '@wemblix/schema/account';
import {
  DEFAULT_MODEL_CONTEXT_WINDOW,
  isCloudflareModelProvider,
  type ModelApiProtocol,
  type ModelCatalogEntry,
  type ModelConnectInput,
  type ModelCredential,
  ModelHeaderRowsSchema,
  modelHeadersInput,
  OPENAI_COMPATIBLE_PROVIDER_ID,
  openAiCompatibleConnectReady,
  parseModelContextWindow,
  parseModelMaxImagesPerPrompt,
  parseModelMaxTokens,
  savedCompatibleEndpointMatches,
} from '@wemblix/schema/models';
import type { SettingsScope, ThinkingLevel } from '@wemblix/schema/shared';
import * as v from 'valibot';
import { isSameValue } from '../state';
import { connectionMaxTokensField } from './compatibleModels';
import { isSameProvider, pickCatalogModelId } from './modelIds';
import { clampCatalogThinkingLevel, compatibleThinkingLevels } from './thinkingLevels';

/**
 * Applies to the trimmed key of a catalog provider. The request for a custom server has no such
 * minimum, and its key may be missing.
 */
export const MIN_KEY_LENGTH = 8;

/** Form state of a connection. Numbers are strings as typed. */
export interface ModelConnectionForm {
  apiKey: string;
  modelId: string;
  baseUrl: string;
  accountId: string;
  gatewayId: string;
  /** Models of a custom server that are offered in addition to `modelId`. */
  enabledModelIds: readonly string[];
  apiProtocol: ModelApiProtocol;
  /** Null until edited, which keeps the saved headers. */
  headerRows: readonly { name: string; value: string }[] | null;
  reasoning: boolean;
  /** Null for the model's default. */
  thinkingLevel: ThinkingLevel | null;
  /**
   * Empty means no limit for a catalog provider, but is invalid for a custom server.
   */
  maxTokens: string;
  contextWindow: string;
  /**
   * Empty means any number of images. Ignored while `supportsImages` is false.
   */
  maxImagesPerPrompt: string;
  supportsImages: boolean;
}

const isCompatible = (provider: string) => provider === OPENAI_COMPATIBLE_PROVIDER_ID;

export function connectionFormModelId({
  catalog,
  provider,
  credential,
  defaults,
  current,
}: {
  catalog: readonly ModelCatalogEntry[];
  provider: string;
  credential: ModelCredential | undefined;
  defaults: Pick<Me, 'defaultProvider' | 'defaultModel'>;
  current: string;
}): string {
  // Custom servers have no choice in the catalog, so `current` and the account default are
  // ignored.
  if (isCompatible(provider)) return credential?.modelId ?? '';
  // The order is the current choice if the catalog still has it, then the saved model, then the
  // account default.
  if (catalog.some((model) => model.provider === provider && model.id === current)) return current;
  // The default model belongs to the default provider, so it means nothing for another one.
  const accountDefault = defaults.defaultProvider === provider ? defaults.defaultModel : null;
  return pickCatalogModelId(catalog, provider, credential?.modelId ?? accountDefault ?? '');
}

/** Initial thinking level for a model. The saved level applies only to the saved model. */
export const formThinkingLevel = (
  credential: ModelCredential | undefined,
  modelId: string,
  allowed: readonly ThinkingLevel[] | undefined,
): ThinkingLevel | null =>
  clampCatalogThinkingLevel(
    credential?.modelId === modelId ? credential.thinkingLevel : null,
    allowed,
  );

/**
 * Without reasoning the list is empty, which turns a level such as `high` into null when it is
 * clamped.
 */
export const allowedCompatibleLevels = ({
  reasoning,
  apiProtocol,
}: Pick<ModelConnectionForm, 'reasoning' | 'apiProtocol'>): readonly ThinkingLevel[] =>
  reasoning ? compatibleThinkingLevels(apiProtocol) : [];

export function connectionFormFields({
  catalog,
  provider,
  modelId,
  credential,
  presetBaseUrl = '',
}: {
  catalog: readonly ModelCatalogEntry[];
  provider: string;
  modelId: string;
  credential: ModelCredential | undefined;
  presetBaseUrl?: string;
}): Omit<ModelConnectionForm, 'apiKey' | 'modelId' | 'headerRows'> {
  // These defaults apply to a new connection as well as to a saved one that lacks the field.
  const { apiProtocol = 'chat-completions', reasoning = false } = credential ?? {};
  const allowed = isCompatible(provider)
    ? allowedCompatibleLevels({ reasoning, apiProtocol })
    : catalog.find((model) => model.provider === provider && model.id === modelId)?.thinkingLevels;
  return {
    enabledModelIds: credential?.enabledModelIds ?? [],
    baseUrl: isCompatible(provider) ? (credential?.baseUrl ?? presetBaseUrl) : '',
    apiProtocol,
    reasoning,
    thinkingLevel: formThinkingLevel(credential, modelId, allowed),
    maxTokens: connectionMaxTokensField(provider, credential?.maxTokens),
    contextWindow: String(credential?.contextWindow ?? DEFAULT_MODEL_CONTEXT_WINDOW),
    supportsImages: credential?.supportsImages ?? false,
    maxImagesPerPrompt: String(credential?.maxImagesPerPrompt ?? ''),
    accountId: credential?.accountId ?? '',
    gatewayId: credential?.gatewayId ?? '',
  };
}

/**
 * Can the form of a custom server be saved? The stored key is valid only for the stored address.
 */
export function compatibleConnectionReady({
  apiKey,
  baseUrl,
  modelId,
  headerRows,
  credential,
}: Pick<ModelConnectionForm, 'apiKey' | 'baseUrl' | 'modelId' | 'headerRows'> & {
  credential: ModelCredential | undefined;
}): boolean {
  // Typing another address makes the stored key unusable, so a server that requires a key then
  // needs a new one.
  const hasStoredKey =
    credential?.hasKey === true && savedCompatibleEndpointMatches(baseUrl, credential.baseUrl);
  // The word `stored` only tells the check that a key exists; it is not part of a request. Null
  // rows need no validation because the saved headers stay.
  return (
    (headerRows === null || v.is(ModelHeaderRowsSchema, headerRows)) &&
    openAiCompatibleConnectReady({
      baseUrl,
      modelId,
      apiKey: apiKey || (hasStoredKey ? 'stored' : undefined),
    })
  );
}

export type ModelConnectRequestResult =
  /** A required field is empty. */
  | { status: 'incomplete' }
  | { status: 'invalid'; field: 'maxTokens' | 'maxImagesPerPrompt' | 'contextWindow' }
  | {
      status: 'ready';
      /** Only limits or routing change; the stored key is kept. */
      savingLimitOnly: boolean;
      activeModelId: string;
      input: ModelConnectInput;
    };

interface ConnectRequest {
  form: ModelConnectionForm;
  /** Catalog entry of the selected model. */
  selected: ModelCatalogEntry;
  /** The saved connection that is edited. */
  credential: ModelCredential | undefined;
  credentialId: string | null;
  /** Excludes the typed key. */
  settingsOnly?: boolean;
  makeDefault: { makeDefault: boolean; scope: SettingsScope };
}

export function modelConnectRequest(request: ConnectRequest): ModelConnectRequestResult {
  const { form, selected, credential, settingsOnly = false } = request;
  // An empty key is how `settingsOnly` takes effect: a catalog request then saves only limits, and
  // a custom server's request omits the key.
  const apiKey = settingsOnly ? '' : form.apiKey.trim();
  return isCompatible(selected.provider)
    ? compatibleRequest(request, apiKey)
    : catalogRequest(request, apiKey, credential);
}

/** The label of a saved connection is kept, since other clients may have changed it. */
const identityOf = ({ selected, credential, credentialId, makeDefault }: ConnectRequest) => ({
  provider: selected.provider,
  label: credential?.label ?? selected.providerName ?? selected.provider,
  credentialId,
  ...makeDefault,
});

function compatibleRequest(request: ConnectRequest, apiKey: string): ModelConnectRequestResult {
  const { form } = request;
  const { apiProtocol, reasoning, supportsImages } = form;
  const baseUrl = form.baseUrl.trim();
  const modelId = form.modelId.trim();
  // Checked before the limits, so a form without an address or model counts as incomplete even if
  // a number is wrong too.
  if (!baseUrl || !modelId) return { status: 'incomplete' };

  const maxTokens = parseModelMaxTokens(form.maxTokens);
  if (!maxTokens) return { status: 'invalid', field: 'maxTokens' };
  const imageLimit = supportsImages ? form.maxImagesPerPrompt.trim() : '';
  // Null means no limit and undefined means an unusable text, so the check below must compare with
  // undefined. An empty text gives null and passes, while `1001` gives undefined and is refused.
  // Without image support, a leftover text is not even parsed.
  const maxImagesPerPrompt = imageLimit ? parseModelMaxImagesPerPrompt(imageLimit) : null;
  if (maxImagesPerPrompt === undefined) return { status: 'invalid', field: 'maxImagesPerPrompt' };
  const contextWindow = parseModelContextWindow(form.contextWindow);
  if (!contextWindow) return { status: 'invalid', field: 'contextWindow' };

  // Throws if the rows are invalid, so callers have to handle an error besides the returned
  // statuses. Unedited rows add no `headers` to the input, which leaves the saved ones alone.
  const headers = modelHeadersInput(form.headerRows && [...form.headerRows]);
  // The active model is removed from the additional ones: with `a` active, `a` and `b` become just
  // `b`. A null image limit is sent if images are supported, so that emptying the field removes a
  // saved limit.
  return {
    status: 'ready',
    savingLimitOnly: false,
    activeModelId: modelId,
    input: {
      ...identityOf(request),
      baseUrl,
      apiProtocol,
      ...(headers && { headers }),
      modelId,
      enabledModelIds: form.enabledModelIds.filter((id) => id !== modelId),
      reasoning,
      thinkingLevel: clampCatalogThinkingLevel(form.thinkingLevel, allowedCompatibleLevels(form)),
      maxTokens,
      contextWindow,
      supportsImages,
      ...(supportsImages && { maxImagesPerPrompt }),
      ...(apiKey && { apiKey }),
    },
  };
}

function catalogRequest(
  request: ConnectRequest,
  apiKey: string,
  credential: ModelCredential | undefined,
): ModelConnectRequestResult {
  const { form, selected } = request;
  const savingLimitOnly = !apiKey;
  // Without a typed key there must be a saved connection whose limits can change. With one,
  // `1234567` is still incomplete, since it has only seven characters.
  if (savingLimitOnly ? !credential : apiKey.length < MIN_KEY_LENGTH)
    return { status: 'incomplete' };
  // Null removes the limit, whereas undefined marks a text that is not a valid number.
  const maxTokens = form.maxTokens.trim() ? parseModelMaxTokens(form.maxTokens) : null;
  if (maxTokens === undefined) return { status: 'invalid', field: 'maxTokens' };

  // A missing level becomes null, the form's value for the model's default, so that the two
  // compare as equal.
  const savedLevel =
    credential?.modelId === selected.id ? (credential.thinkingLevel ?? null) : null;
  // The level is left out only if no key is typed and both model and level are unchanged.
  // Otherwise it is sent, limited to what the selected model allows.
  const keepsLevel =
    savingLimitOnly && credential?.modelId === selected.id && form.thinkingLevel === savedLevel;
  return {
    status: 'ready',
    savingLimitOnly,
    activeModelId: selected.id,
    input: {
      ...identityOf(request),
      ...(apiKey && { apiKey }),
      ...(isCloudflareModelProvider(selected.provider) && {
        accountId: form.accountId.trim(),
        gatewayId: form.gatewayId.trim(),
      }),
      modelId: selected.id,
      ...(!keepsLevel && {
        thinkingLevel: clampCatalogThinkingLevel(form.thinkingLevel, selected.thinkingLevels),
      }),
      maxTokens,
    },
  };
}

/** Fields of a request that listed connections also contain. */
const LISTED_SETTINGS = [
  'label',
  'accountId',
  'gatewayId',
  'apiProtocol',
  'modelId',
  'reasoning',
  'thinkingLevel',
  'maxTokens',
  'contextWindow',
  'supportsImages',
  'maxImagesPerPrompt',
] as const;

/** Whether a listed connection equals the request in all comparable fields. */
export function isRequestedConnection(
  listed: ModelCredential,
  request: ModelConnectInput,
  isSignIn = false,
): boolean {
  const { apiKey, baseUrl, headers = {}, modelId, enabledModelIds = [] } = request;
  // Requests list the additional models without the active one, so it is removed here too before
  // comparing.
  const otherModelIds = (listed.enabledModelIds ?? []).filter((id) => id !== modelId);
  // A new connection has no known id, so it is recognized by its content. Address, additional
  // models and header names count only if the request has an address. A setting that is undefined
  // on either side is skipped, but null is a value: a limit of null differs from 4096.
  return (
    isSameProvider(listed.provider, request.provider) &&
    (listed.authKind === 'oauth') === isSignIn &&
    (isSignIn || listed.hasKey === (apiKey !== undefined)) &&
    (!baseUrl ||
      (savedCompatibleEndpointMatches(baseUrl, listed.baseUrl) &&
        isSameValue(otherModelIds, enabledModelIds) &&
        isSameValue(listed.headerNames ?? [], Object.keys(headers)))) &&
    LISTED_SETTINGS.every(
      (name) =>
        listed[name] === undefined || request[name] === undefined || listed[name] === request[name],
    )
  );
}
