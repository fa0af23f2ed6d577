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

/** All plugins that the server offers; screens that ask at the same time share one answer. */
export const loadMarketplace = (): Promise<PluginMarketplaceCatalog> =>
  fetchFresh(queryClient, marketplaceQuery(), { reuse: true });

/** Asks for them where they are not known. Whoever shows a plugin hears of it. */
export const askMarketplace = (): Promise<void> => queryClient.prefetchQuery(marketplaceQuery());

/**
 * What the marketplace says of a plugin. It may answer late, or for a while without some of its plugins:
 * what is known of one stays. The error is that of a plugin of which nothing could be learnt.
 */
export function useMarketplacePlugin(source: string): {
  entry?: PluginMarketplaceEntry;
  error?: string;
} {
  const [query] = useState(marketplaceQuery);
  const { data, error } = useQuery({ ...query, enabled: false }, queryClient);
  const told = data?.entries.find((entry) => entry.source === source);
  const [entry, setEntry] = useState(told);
  if (told && told !== entry) setEntry(told);
  if (told || entry) return { entry: told ?? entry };
  const isIncomplete = error !== null || Boolean(data?.unavailableRegistries.length);
  return { error: isIncomplete ? errorText(error, t('Could not load plugin')) : undefined };
}
