/*
 * Works out which providers can be offered for connection. The catalog lists models, so it is
 * first reduced to one entry per provider; providers with a connection can then be filtered out,
 * and the result turned into picker choices.
 */
import { isSameProvider, popularModelProvidersFirst } from '@wemblix/client/models';
import { t } from '@wemblix/i18n';
import {
  isOllamaCloudBaseUrl,
  type ModelCatalogEntry,
  type ModelCredential,
  OPENAI_COMPATIBLE_PROVIDER_ID,
} from '@wemblix/schema/models';
import { OLLAMA_CLOUD_BASE_URL } from '@wemblix/schema/shared';

export interface ModelProvider {
  id: string;
  name: string;
  /** URL of a predefined compatible server. */
  baseUrl?: string;
}

export function allModelProviders(catalog: readonly ModelCatalogEntry[]): ModelProvider[] {
  // The first model of a provider sets its name, and later ones are ignored. A missing name falls
  // back to the ID.
  const providers = new Map<string, ModelProvider>();
  for (const { provider: id, providerName: name = id } of catalog)
    if (!providers.has(id)) providers.set(id, { id, name });
  const id = OPENAI_COMPATIBLE_PROVIDER_ID;
  // The preset shares the ID of the compatible provider, so it is offered only along with it, and
  // it stays out of the map, where the two would collide.
  const presets = providers.has(id)
    ? [{ id, name: t('Ollama Cloud'), baseUrl: OLLAMA_CLOUD_BASE_URL }]
    : [];
  return popularModelProvidersFirst(
    [...providers.values(), ...presets],
    (provider) => provider.id,
    (provider) => provider.name,
  );
}

/**
 * A preset counts as connected only if the URL matches too. A connection to some other compatible
 * server therefore leaves it in the list.
 */
export const unconnectedProviders = (
  providers: readonly ModelProvider[],
  connections: readonly ModelCredential[],
): ModelProvider[] =>
  providers.filter(
    ({ id, baseUrl }) =>
      !connections.some((connection) =>
        baseUrl
          ? connection.provider === id && isOllamaCloudBaseUrl(connection.baseUrl)
          : isSameProvider(connection.provider, id),
      ),
  );

/**
 * The URL tells a preset from the plain provider with the same ID. Without a URL the key ends in a
 * colon, as in "connect:acme:".
 */
export const connectChoiceKey = ({ id, baseUrl = '' }: ModelProvider): string =>
  `connect:${id}:${baseUrl}`;

/** Returns the providers as choices of a picker. */
export const connectChoices = (providers: readonly ModelProvider[]) =>
  providers.map((provider) => ({
    key: connectChoiceKey(provider),
    provider: provider.id,
    label: provider.name,
  }));
