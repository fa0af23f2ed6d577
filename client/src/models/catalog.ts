import {
  canonicalPiProviderId,
  type ModelCatalogEntry,
  type ModelCredential,
  OPENAI_COMPATIBLE_PROVIDER_ID,
  selectCompatibleModelCredential,
  withConnectionName,
} from '@wemblix/schema/models';
import {
  modelOptionKey,
  modelsOfProvider,
  parseModelOptionKey,
  resolveSelectableModelId,
  selectableModelId,
} from './modelIds';

/** A model, or a default, in a list of choices. */
export interface ModelChoice {
  /** In the list of a chat, the empty key is the default model of the space. */
  key: string;
  provider?: string;
  modelId?: string;
  /** Name of the model with its connection in parentheses. */
  label: string;
  /** Name of the connection or provider, for group headings. */
  providerLabel?: string;
  modelLabel?: string;
  /** False if the model doesn't support images. */
  images?: boolean;
  title?: string;
  detail?: string;
}

const catalogChoice = (model: ModelCatalogEntry): ModelChoice => {
  const { provider, providerName = provider, label, images } = model;
  const modelId = selectableModelId(model);
  return {
    key: modelOptionKey(provider, modelId),
    provider,
    modelId,
    label: withConnectionName(label, providerName),
    providerLabel: providerName,
    modelLabel: label,
    images,
  };
};

const ownChoice = (
  { provider, label }: ModelCredential,
  modelId: string,
  images?: boolean,
): ModelChoice => ({
  key: modelOptionKey(provider, modelId),
  provider,
  modelId,
  label: withConnectionName(modelId, label),
  providerLabel: label,
  modelLabel: modelId,
  images,
});

/** Models that the connection itself lists, or undefined if it offers all of its provider's. */
function ownChoices(
  connection: ModelCredential,
  models: readonly ModelCatalogEntry[],
): ModelChoice[] | undefined {
  const { provider, enabledModelIds = [] } = connection;
  const enabled = enabledModelIds.map((id) => id.trim()).filter(Boolean);
  if (enabled.length > 0)
    return enabled.map((id) =>
      ownChoice(connection, id, models.find((model) => model.id === id)?.images),
    );

  const own = connection.modelId?.trim();
  if (!own) return undefined;
  const resolved = resolveSelectableModelId(models, provider, own);
  const isKnown = models.some((model) => selectableModelId(model) === resolved);
  return isKnown ? undefined : [ownChoice(connection, resolved)];
}

/** All models of the user's connections, and those included in the service, without duplicates. */
export function connectedModelChoices(
  connections: readonly ModelCredential[],
  catalog: readonly ModelCatalogEntry[],
): ModelChoice[] {
  const listedProviders = new Set<string>();
  const connected = connections.flatMap((connection) => {
    const provider = canonicalPiProviderId(connection.provider);
    const models = modelsOfProvider(catalog, provider);
    const own = ownChoices(connection, models);
    if (own || listedProviders.has(provider)) return own ?? [];
    listedProviders.add(provider);
    return models.map(catalogChoice);
  });
  const managed = catalog.filter((model) => model.managed && !model.placeholder);
  const choices = new Map<string, ModelChoice>();
  for (const choice of [...connected, ...managed.map(catalogChoice)])
    if (!choices.has(choice.key)) choices.set(choice.key, choice);
  return [...choices.values()];
}

/** The connections that offer a model, by its option key. */
export function connectionsForModel(
  connections: readonly ModelCredential[],
  catalog: readonly ModelCatalogEntry[],
  key: string,
): ModelCredential[] {
  if (!key) return [];
  return connections.filter((connection) => {
    if (connection.reconnectRequired) return false;
    const models = modelsOfProvider(catalog, connection.provider);
    const choices = ownChoices(connection, models) ?? models.map(catalogChoice);
    return choices.some((choice) => choice.key === key);
  });
}

const rank = ({ preferenceRank = Number.MAX_VALUE }: ModelCredential) => preferenceRank;
const byPreference = (one: ModelCredential, other: ModelCredential) =>
  Number(other.isDefault) - Number(one.isDefault) || rank(one) - rank(other);

/** The connection that is used for a model. */
export function credentialForModel(
  connections: readonly ModelCredential[],
  provider: string,
  modelId: string,
): ModelCredential | undefined {
  if (!provider || !modelId) return undefined;
  const own = connections.filter((connection) => connection.provider === provider);
  const preferred = [...own].sort(byPreference);
  const exact = preferred.find((connection) => connection.modelId === modelId);
  if (provider !== OPENAI_COMPATIBLE_PROVIDER_ID)
    return exact ?? own.find(({ enabledModelIds }) => enabledModelIds?.includes(modelId));

  const isSetUp = (connection: ModelCredential) =>
    connection.isDefault || connection.preferenceRank !== undefined || connection.modelId;
  const candidate = exact ?? preferred.find(isSetUp) ?? own[0];
  if (!candidate) return undefined;
  const served = own.map((connection) => ({
    connection,
    defaultModel: connection.modelId,
    enabledModelIds: connection.enabledModelIds,
  }));
  const first = served.find(({ connection }) => connection === candidate)!;
  return selectCompatibleModelCredential(first, served, modelId)?.connection;
}

/** The choices of a chat: the default first, then the selected model if it is no longer offered. */
export function chatModelChoices(
  choices: readonly ModelChoice[],
  selectedKey: string,
  defaultLabel: string,
  defaultImages?: boolean,
): ModelChoice[] {
  const isMissing = selectedKey !== '' && !choices.some(({ key }) => key === selectedKey);
  const selected = parseModelOptionKey(selectedKey);
  return [
    { key: '', label: defaultLabel, images: defaultImages },
    ...(isMissing
      ? [{ key: selectedKey, label: selected?.modelId ?? selectedKey, ...selected }]
      : []),
    ...choices,
  ];
}
