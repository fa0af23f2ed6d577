import type { t as translate } from '@wemblix/i18n';
import type { Me } from '@wemblix/schema/account';
import type { ModelCatalogEntry, ModelCredential } from '@wemblix/schema/models';
import type { ThinkingLevel } from '@wemblix/schema/shared';

import {
  chatModelChoices,
  connectedModelChoices,
  connectionsForModel,
  credentialForModel,
  isSameProvider,
  type ModelChoice,
  modelOptionKey,
  parseModelOptionKey,
  resolveSelectableModelId,
} from '../models';

/** What a bot can choose its model from. */
export interface BotModelOptions {
  /** Absent until it is known. */
  me?: Pick<Me, 'defaultProvider' | 'defaultModel' | 'modelsManaged'>;
  catalog: readonly ModelCatalogEntry[];
  connections: readonly ModelCredential[];
}

/** How a bot thinks. Each part may be empty: the space's model, any connection, the model's own level. */
export interface BotModel {
  modelKey: string;
  connectionId: string;
  thinkingLevel: ThinkingLevel | '';
}

/** The key under which the catalog lists a model, whatever else it has been called. */
export function selectableModelKey(catalog: readonly ModelCatalogEntry[], key: string): string {
  const model = parseModelOptionKey(key);
  if (!model) return '';
  const { provider, modelId } = model;
  return modelOptionKey(provider, resolveSelectableModelId(catalog, provider, modelId));
}

/** The levels between which the user can choose: those of the connection in use, else of the model. */
export function botThinkingLevels(
  { me, catalog, connections }: BotModelOptions,
  { modelKey, connectionId }: Pick<BotModel, 'modelKey' | 'connectionId'>,
): ThinkingLevel[] {
  const { provider, modelId } = parseModelOptionKey(modelKey) ?? {
    provider: me?.defaultProvider ?? '',
    modelId: me?.defaultModel ?? '',
  };
  const connection = connectionId
    ? connections.find(({ id }) => id === connectionId)
    : credentialForModel(connections, provider, modelId);
  const isInUse = (model: ModelCatalogEntry) =>
    isSameProvider(model.provider, provider) &&
    resolveSelectableModelId(catalog, model.provider, model.id) === modelId;
  const levels =
    connection?.thinkingLevels ??
    (provider && modelId ? catalog.find(isInUse)?.thinkingLevels : undefined);
  return (levels ?? []).filter((level) => level !== 'off');
}

/** Another model: its connection stays if it serves that one too, its thinking level goes. */
export const withModel = (
  { catalog, connections }: BotModelOptions,
  { connectionId }: BotModel,
  modelKey: string,
): BotModel => ({
  modelKey,
  connectionId: connectionsForModel(connections, catalog, modelKey).some(
    ({ id }) => id === connectionId,
  )
    ? connectionId
    : '',
  thinkingLevel: '',
});

/** The models that a bot can have. The first is the default of its space. */
export function chatModelPickerChoices(
  { me, catalog, connections }: BotModelOptions,
  currentKey: string,
  t: typeof translate,
): ModelChoice[] {
  const { defaultProvider, defaultModel } = me ?? {};
  const entry = catalog.find(
    ({ provider, id }) => provider === defaultProvider && id === defaultModel,
  );
  const title = t('Space default');
  const detail = defaultModel ? (entry?.label ?? defaultModel) : undefined;
  const [first, ...others] = chatModelChoices(
    connectedModelChoices(connections, catalog),
    currentKey,
    detail ? `${title} (${detail})` : title,
    entry?.images,
  );
  return [{ ...first!, title, detail }, ...others];
}
