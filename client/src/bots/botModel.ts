import type { t as translate } from '@wemblix/i18n';
import type { Me } from '@wemblix/schema/account';
import type { ModelCatalogEntry, ModelCredential } from '@wemblix/schema/models';
import { storedPiProviderIds } from '@wemblix/schema/models';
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
  selectableModelId,
} from '../models';

export interface BotModelOptions {
  /** Undefined while loading. */
  me?: Pick<Me, 'defaultProvider' | 'defaultModel' | 'modelsManaged'>;
  catalog: readonly ModelCatalogEntry[];
  connections: readonly ModelCredential[];
}

/** Empty fields select the space's model, any connection, and the model's own thinking level. */
export interface BotModel {
  modelKey: string;
  connectionId: string;
  thinkingLevel: ThinkingLevel | '';
}

/** Maps other names of a model to its key in the catalog. */
export function selectableModelKey(catalog: readonly ModelCatalogEntry[], key: string): string {
  const model = parseModelOptionKey(key);
  if (!model) return '';
  const { provider, modelId } = model;
  return modelOptionKey(provider, resolveSelectableModelId(catalog, provider, modelId));
}

/** The selectable levels of the connection in use, or else of the model. */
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
    : storedPiProviderIds(provider)
        .map((id) => credentialForModel(connections, id, modelId))
        .find(Boolean);
  const isInUse = (model: ModelCatalogEntry) =>
    isSameProvider(model.provider, provider) && selectableModelId(model) === modelId;
  const levels =
    connection?.thinkingLevels ??
    (provider && modelId ? catalog.find(isInUse)?.thinkingLevels : undefined);
  return (levels ?? []).filter((level) => level !== 'off');
}

/** Keeps the connection if it offers the new model. Resets the thinking level. */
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

/** The first choice is the default of the space. */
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
