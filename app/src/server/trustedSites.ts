import { useQuery } from '@tanstack/react-query';
import { settleDeletion } from '@wemblix/client/server';

import { loadSessionToken } from '../session/sessionToken';
import { rpc } from './procedureCall';
import { accountRpcQuery, fetchFresh, queryClient, writeSaved } from './queryCache';
import { useAccountQuery, useQueryRead } from './serverRead';

// Sites whose links open without a confirmation.

type Sites = readonly string[];
const NO_SITES: Sites = [];

export const trustedLinkSitesRead = () => accountRpcQuery('trustedLinkSites/list');

/** Returns the sites, and refetches them like other data of a screen. */
export const useTrustedSitesRead = (): Sites =>
  useQueryRead(useAccountQuery(trustedLinkSitesRead)).data ?? NO_SITES;

/** Returns the cached sites; never sends a request. */
export function useTrustedLinkSites(): Sites {
  const query = useAccountQuery(trustedLinkSitesRead);
  const { data } = useQuery({ ...query, enabled: false }, queryClient);
  return data ?? NO_SITES;
}

export async function loadTrustedLinkSites(): Promise<void> {
  if (await loadSessionToken())
    await fetchFresh(queryClient, trustedLinkSitesRead(), { reuse: true });
}

/** The server determines the site from the URL. */
export async function trustLinkSite(url: string): Promise<void> {
  const read = trustedLinkSitesRead();
  const { site } = await rpc('trustedLinkSites/trust', { url });
  const isLoaded = queryClient.getQueryData(read.queryKey) !== undefined;
  await writeSaved<Sites>(queryClient, read.queryKey, (sites = NO_SITES) =>
    sites.includes(site) ? sites : [...sites, site].sort(),
  );
  // The rest of the list isn't loaded yet.
  if (!isLoaded) fetchFresh(queryClient, read).catch(() => {});
}

export async function removeTrustedLinkSite(site: string): Promise<void> {
  const { queryKey } = trustedLinkSitesRead();
  await settleDeletion(() => rpc('trustedLinkSites/remove', { site }));
  await writeSaved<Sites>(queryClient, queryKey, (sites = NO_SITES) =>
    sites.filter((trusted) => trusted !== site),
  );
}
