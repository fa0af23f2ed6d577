import type { ModelCatalogEntry } from '@wemblix/schema/models';
import { canonicalPiProviderId } from '@wemblix/schema/models';

export const isSameProvider = (one: string, other: string): boolean =>
  canonicalPiProviderId(one) === canonicalPiProviderId(other);

/** The selectable models of a provider. */
export function modelsOfProvider(catalog: readonly ModelCatalogEntry[], provider: string) {
  const wanted = canonicalPiProviderId(provider);
  return catalog.filter(
    (model) => !model.placeholder && canonicalPiProviderId(model.provider) === wanted,
  );
}

/** Key of a model in lists of choices: "provider::model". */
export const modelOptionKey = (provider: string, modelId: string): string =>
  `${canonicalPiProviderId(provider)}::${modelId}`;

export function parseModelOptionKey(key: string): { provider: string; modelId: string } | null {
  const end = key.indexOf('::');
  if (end < 1) return null;
  return { provider: canonicalPiProviderId(key.slice(0, end)), modelId: key.slice(end + 2) };
}

/** Former names of DeepSeek's models, normalized for comparison. */
const DEEPSEEK_ALIASES = new Map([
  ['deepseekv41flash', 'deepseek-flash'],
  ['deepseekv4pro', 'deepseek-v4-pro'],
]);

const comparable = (name: string) =>
  name
    .trim()
    .toLowerCase()
    .replace(/[^a-z\d]+/g, '');

const deepseekAlias = (provider: string, id: string) =>
  provider === 'deepseek' ? DEEPSEEK_ALIASES.get(comparable(id)) : undefined;

/** The current id of a catalog entry, which may be listed by a former name. */
export const selectableModelId = ({
  provider,
  id,
}: Pick<ModelCatalogEntry, 'provider' | 'id'>): string => deepseekAlias(provider, id) ?? id;

/** Finds the catalog id for a typed or stored one. Returns it unchanged if it is ambiguous. */
export function resolveSelectableModelId(
  catalog: readonly ModelCatalogEntry[],
  provider: string,
  modelId: string,
): string {
  const id = modelId.trim();
  if (!id) return '';
  const alias = deepseekAlias(provider, id);
  if (alias && alias !== id) return alias;

  const models = modelsOfProvider(catalog, provider);
  if (models.some((model) => model.id === id)) return id;
  const wanted = comparable(id);
  const byId = models.filter((model) => comparable(model.id) === wanted);
  if (byId.length === 1) return byId[0]!.id;
  const byLabel = models.filter(
    (model) => comparable(model.label) === wanted && comparable(model.id) !== wanted,
  );
  return byLabel.length === 1 ? byLabel[0]!.id : id;
}

/** Initial model of a connection's form. */
export function pickCatalogModelId(
  catalog: readonly ModelCatalogEntry[],
  provider: string,
  wanted = '',
): string {
  const models = catalog.filter((model) => isSameProvider(model.provider, provider));
  // Some services prefix the id with the maker: "maker/model".
  const names = [wanted, wanted.slice(wanted.lastIndexOf('/') + 1)];
  const known = names.find((name) => models.some(({ id }) => id === name));
  return known ?? (models.find(({ recommended }) => recommended) ?? models[0])?.id ?? '';
}
