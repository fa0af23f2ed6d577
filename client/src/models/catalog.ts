import {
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
} from './modelIds';

/** A model, or something in its place, that can be chosen from a list. */
export interface ModelChoice {
  /** In a chat's list, the empty key stands for the default model of the space. */
  key: string;
  provider?: string;
  modelId?: string;
  /** The model with its connection in brackets: enough by itself. */
  label: string;
  /** The connection or provider that it is listed under. */
  providerLabel?: string;
  modelLabel?: string;
  /** False for a model that can't read images. */
  images?: boolean;
  title?: string;
  detail?: string;
}

const catalogChoice = (
  model: ModelCatalogEntry,
  models: readonly ModelCatalogEntry[],
): ModelChoice => {
  const { provider, providerName = provider, label, images } = model;
  const modelId = resolveSelectableModelId(models, provider, model.id);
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

function choicesOfConnection(
  connection: ModelCredential,
  catalog: readonly ModelCatalogEntry[],
): ModelChoice[] {
  const { provider, enabledModelIds = [] } = connection;
  const models = modelsOfProvider(catalog, provider);
  const enabled = enabledModelIds.map((id) => id.trim()).filter(Boolean);
  if (enabled.length > 0)
    return enabled.map((id) =>
      ownChoice(connection, id, models.find((model) => model.id === id)?.images),
    );

  const own = connection.modelId?.trim() ?? '';
  const resolved = resolveSelectableModelId(models, provider, own);
  const isKnown = models.some(
    ({ id }) => resolveSelectableModelId(models, provider, id) === resolved,
  );
  return !own || isKnown
    ? models.map((model) => catalogChoice(model, models))
    : [ownChoice(connection, resolved || own)];
}

/** What the user's connections and the service itself offer, each model once. */
export function connectedModelChoices(
  connections: readonly ModelCredential[],
  catalog: readonly ModelCatalogEntry[],
): ModelChoice[] {
  const managed = catalog.filter((model) => model.managed && !model.placeholder);
  const choices = new Map<string, ModelChoice>();
  for (const choice of [
    ...connections.flatMap((connection) => choicesOfConnection(connection, catalog)),
    ...managed.map((model) => catalogChoice(model, managed)),
  ])
    if (!choices.has(choice.key)) choices.set(choice.key, choice);
  return [...choices.values()];
}

/** The connections that can serve a model, by its option key. */
export const connectionsForModel = (
  connections: readonly ModelCredential[],
  catalog: readonly ModelCatalogEntry[],
  key: string,
): ModelCredential[] =>
  connections.filter(
    (connection) =>
      key !== '' &&
      !connection.reconnectRequired &&
      choicesOfConnection(connection, catalog).some((choice) => choice.key === key),
  );

const rank = ({ preferenceRank = Number.MAX_VALUE }: ModelCredential) => preferenceRank;
const byPreference = (one: ModelCredential, other: ModelCredential) =>
  Number(other.isDefault) - Number(one.isDefault) || rank(one) - rank(other);

/** The one connection that a model runs on. */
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

/** The list of a chat: the default first, then a chosen model that is no longer offered. */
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
