import type {
  PluginMarketplaceCatalog,
  PluginMarketplaceEntry,
} from '@wemblix/schema/integrations';

import { accountRpcQuery, fetchFresh, queryClient } from '../server/queryCache';

const marketplaceQuery = () => accountRpcQuery('marketplace/catalog', { query: '' });

/** All plugins that the server offers; screens that ask at the same time share one answer. */
export const loadMarketplace = (): Promise<PluginMarketplaceCatalog> =>
  fetchFresh(queryClient, marketplaceQuery(), { reuse: true });

/** What the marketplace says of a plugin, as far as it was asked already. */
export const knownPlugin = (source: string): PluginMarketplaceEntry | undefined =>
  queryClient
    .getQueryData<PluginMarketplaceCatalog>(marketplaceQuery().queryKey)
    ?.entries.find((entry) => entry.source === source);

/** The same, asked for where it was not. Nothing when the marketplace can't be reached. */
export async function findPlugin(source: string): Promise<PluginMarketplaceEntry | undefined> {
  const catalog = await queryClient.fetchQuery(marketplaceQuery()).catch(() => undefined);
  return catalog?.entries.find((entry) => entry.source === source);
}
