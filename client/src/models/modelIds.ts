import type { ModelCatalogEntry } from '@wemblix/schema/models';
import { canonicalPiProviderId } from '@wemblix/schema/models';

export const isSameProvider = (one: string, other: string): boolean =>
  canonicalPiProviderId(one) === canonicalPiProviderId(other);

/** The models of a provider that can be chosen. */
export const modelsOfProvider = (catalog: readonly ModelCatalogEntry[], provider: string) =>
  catalog.filter((model) => !model.placeholder && isSameProvider(model.provider, provider));

/** Names a model in lists of choices: "provider::model". */
export const modelOptionKey = (provider: string, modelId: string): string =>
  `${canonicalPiProviderId(provider)}::${modelId}`;

export function parseModelOptionKey(key: string): { provider: string; modelId: string } | null {
  const end = key.indexOf('::');
  if (end < 1) return null;
  return { provider: canonicalPiProviderId(key.slice(0, end)), modelId: key.slice(end + 2) };
}

/** Names that DeepSeek's models have gone by, in their comparable form. */
const DEEPSEEK_ALIASES = new Map([
  ['deepseekv41flash', 'deepseek-flash'],
  ['deepseekv4pro', 'deepseek-v4-pro'],
]);

const comparable = (name: string) =>
  name
    .trim()
    .toLowerCase()
    .replace(/[^a-z\d]+/g, '');

/** The id in the catalog that a typed or stored one means. Where two could be meant, it stays as it is. */
export function resolveSelectableModelId(
  catalog: readonly ModelCatalogEntry[],
  provider: string,
  modelId: string,
): string {
  const id = modelId.trim();
  if (!id) return '';
  const alias = provider === 'deepseek' ? DEEPSEEK_ALIASES.get(comparable(id)) : undefined;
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

/** The model that a connection's form begins with. */
export function pickCatalogModelId(
  catalog: readonly ModelCatalogEntry[],
  provider: string,
  wanted = '',
): string {
  const models = catalog.filter((model) => isSameProvider(model.provider, provider));
  // Some services put the maker's name before the id: "maker/model".
  const names = [wanted, wanted.slice(wanted.lastIndexOf('/') + 1)];
  const known = names.find((name) => models.some(({ id }) => id === name));
  return known ?? (models.find(({ recommended }) => recommended) ?? models[0])?.id ?? '';
}
