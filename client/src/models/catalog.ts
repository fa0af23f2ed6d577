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

/**
 * Returns the models that a connection offers. All connections that offer what their provider has get the
 * same list.
 */
function choicesFrom(catalog: readonly ModelCatalogEntry[]) {
  const providers = new Map<string, { models: ModelCatalogEntry[]; choices: ModelChoice[] }>();
  function read(provider: string) {
    const models = modelsOfProvider(catalog, provider);
    const offer = { models, choices: models.map(catalogChoice) };
    providers.set(provider, offer);
    return offer;
  }
  return (connection: ModelCredential): ModelChoice[] => {
    const provider = canonicalPiProviderId(connection.provider);
    const { models, choices } = providers.get(provider) ?? read(provider);
    const enabled = connection.enabledModelIds?.map((id) => id.trim()).filter(Boolean) ?? [];
    if (enabled.length > 0)
      return enabled.map((id) =>
        ownChoice(connection, id, models.find((model) => model.id === id)?.images),
      );

    const own = resolveSelectableModelId(models, provider, connection.modelId ?? '');
    const isKnown = !own || choices.some(({ modelId }) => modelId === own);
    return isKnown ? choices : [ownChoice(connection, own)];
  };
}

/** All models of the user's connections, and those included in the service, without duplicates. */
export function connectedModelChoices(
  connections: readonly ModelCredential[],
  catalog: readonly ModelCatalogEntry[],
): ModelChoice[] {
  const managed = catalog.filter((model) => model.managed && !model.placeholder);
  const lists = new Set([...connections.map(choicesFrom(catalog)), managed.map(catalogChoice)]);
  const choices = new Map<string, ModelChoice>();
  for (const choice of [...lists].flat())
    if (!choices.has(choice.key)) choices.set(choice.key, choice);
  return [...choices.values()];
}

/** The connections that offer a model, by its option key. */
export function connectionsForModel(
  connections: readonly ModelCredential[],
  catalog: readonly ModelCatalogEntry[],
  key: string,
): ModelCredential[] {
  const choicesOf = choicesFrom(catalog);
  return connections.filter(
    (connection) =>
      key !== '' &&
      !connection.reconnectRequired &&
      choicesOf(connection).some((choice) => choice.key === key),
  );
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
