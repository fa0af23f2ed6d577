import { useQuery } from '@tanstack/react-query';
import { errorText } from '@wemblix/client/server';
import { t } from '@wemblix/i18n';
import type {
  PluginMarketplaceCatalog,
  PluginMarketplaceEntry,
} from '@wemblix/schema/integrations';
import { useState } from 'react';

import { accountRpcQuery, fetchFresh, queryClient } from '../server/queryCache';

const marketplaceQuery = () => accountRpcQuery('marketplace/catalog', { query: '' });

/** Fetches the plugin marketplace. Concurrent calls share one request. */
export const loadMarketplace = (): Promise<PluginMarketplaceCatalog> =>
  fetchFresh(queryClient, marketplaceQuery(), { reuse: true });

/** Loads the marketplace if it isn't cached. Components that show a plugin rerender. */
export const prefetchMarketplace = (): Promise<void> =>
  queryClient.prefetchQuery(marketplaceQuery());

/**
 * Returns the marketplace entry of a plugin. Keeps the last known one, since a later response may
 * lack some registries. The error is only set if there is no entry.
 */
export function useMarketplacePlugin(source: string): {
  entry?: PluginMarketplaceEntry;
  error?: string;
} {
  const [query] = useState(marketplaceQuery);
  const { data, error } = useQuery({ ...query, enabled: false }, queryClient);
  const current = data?.entries.find((entry) => entry.source === source);
  const [entry, setEntry] = useState(current);
  if (current && current !== entry) setEntry(current);
  if (current || entry) return { entry: current ?? entry };
  const isIncomplete = error !== null || Boolean(data?.unavailableRegistries.length);
  return { error: isIncomplete ? errorText(error, t('Could not load plugin')) : undefined };
}
