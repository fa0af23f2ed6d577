import { createKeyedPromiseCache, createSerialQueue } from '@wemblix/client/state';
import type { ProcedureReply } from '@wemblix/schema/contract';
import { useEffect, useState } from 'react';

import { rpc } from '../server/procedureCall';
import { captureApiRequestContext } from '../server/requestContext';
import { currentApiBase } from '../session/serverAddress';
import { ConnectorIcon } from './connectorIcon';

const TIMEOUT_MS = 15_000;

/**
 * React Native allows five concurrent requests per host. A message with many links must not delay
 * the user's own requests.
 */
const lanes = [
  createSerialQueue(Number.POSITIVE_INFINITY),
  createSerialQueue(Number.POSITIVE_INFINITY),
];
let requestCount = 0;

/**
 * Returns the icon of a website. The server fetches it, so that the site can't track its visitors.
 * Rejects if the app's server has changed meanwhile.
 */
export function loadLinkFavicon(
  origin: string,
  apiBase = currentApiBase(),
): Promise<ProcedureReply<'links/favicon'>> {
  requestCount += 1;
  return lanes[requestCount % lanes.length]!(() => requestFavicon(origin, apiBase));
}

async function requestFavicon(origin: string, apiBase: string) {
  const requireServer = (address: string) => {
    if (address !== apiBase) throw new Error('Server changed');
  };
  const requestContext = await captureApiRequestContext();
  requireServer(requestContext.apiBase);
  const options = { timeoutMs: TIMEOUT_MS, requestContext };
  const reply = await rpc('links/favicon', { origin }, options);
  requireServer(currentApiBase());
  // An icon from another origin would let the site track its visitors.
  const isSafe = reply.icon?.startsWith('data:') || reply.icon?.startsWith(`${apiBase}/`);
  return isSafe ? reply : { ...reply, icon: null };
}

/** Cached until the app restarts: a site has the same icon on every server. */
const siteIcons = createKeyedPromiseCache(async (site) => (await loadLinkFavicon(site)).icon);

interface PluginIconProps {
  name: string;
  logo?: string | null;
  /** Origin of the website whose icon replaces a missing logo. */
  site?: string | null;
  size?: number;
}

export function PluginIcon({ name, logo, site, size }: PluginIconProps) {
  const [found, setFound] = useState<{ site: string; icon: string | null }>();
  const wanted = logo ? null : site;

  useEffect(() => {
    if (!wanted) return;
    let isShown = true;
    const show = (icon: string | null) => {
      if (isShown) setFound({ site: wanted, icon });
    };
    siteIcons.get(wanted).then(show, () => show(null));
    return () => {
      isShown = false;
    };
  }, [wanted]);

  const icon = wanted && found?.site === wanted ? found.icon : null;
  return <ConnectorIcon name={name} logo={logo || icon} size={size} />;
}
