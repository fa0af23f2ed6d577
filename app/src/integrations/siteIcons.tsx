import { createKeyedPromiseCache, createSerialQueue } from '@wemblix/client/state';
import type { ProcedureReply } from '@wemblix/schema/contract';
import { useEffect, useState } from 'react';

import { rpc } from '../server/procedureCall';
import { captureApiRequestContext } from '../server/requestContext';
import { currentApiBase } from '../session/serverAddress';
import { ConnectorIcon } from './connectorIcon';

const TIMEOUT_MS = 15_000;

/**
 * A phone sends a server five requests at a time, and the others wait. A message with many links
 * would otherwise hold up the user's own until that times out.
 */
const lanes = [
  createSerialQueue(Number.POSITIVE_INFINITY),
  createSerialQueue(Number.POSITIVE_INFINITY),
];
let asked = 0;

/**
 * The icon of a web site, which the server fetches: the site must not learn who sees its name. Fails
 * when the app has left the expected server meanwhile.
 */
export function loadLinkFavicon(
  origin: string,
  apiBase = currentApiBase(),
): Promise<ProcedureReply<'links/favicon'>> {
  asked += 1;
  return lanes[asked % lanes.length]!(() => askServer(origin, apiBase));
}

async function askServer(origin: string, apiBase: string) {
  const requireServer = (address: string) => {
    if (address !== apiBase) throw new Error('Server changed');
  };
  const requestContext = await captureApiRequestContext();
  requireServer(requestContext.apiBase);
  const options = { timeoutMs: TIMEOUT_MS, requestContext };
  const answer = await rpc('links/favicon', { origin }, options);
  requireServer(currentApiBase());
  // From anywhere else, the icon would tell the site after all who sees its name.
  const isSafe = answer.icon?.startsWith('data:') || answer.icon?.startsWith(`${apiBase}/`);
  return isSafe ? answer : { ...answer, icon: null };
}

/** Kept as long as the app runs: a site has the same icon on every server. */
const siteIcons = createKeyedPromiseCache(async (site) => (await loadLinkFavicon(site)).icon);

interface PluginIconProps {
  name: string;
  logo?: string | null;
  /** The origin of its web site, whose icon stands in for a missing logo. */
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
