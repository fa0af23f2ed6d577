/*
 * Installs a plugin so that a repeated call or a lost response doesn't add it twice. The same
 * lookup runs before the request and is handed to `settleCreation` for checking afterwards.
 */
import { type PluginRouteParams, pluginView } from '@wemblix/client/integrations';
import { settleCreation } from '@wemblix/client/server';
import type { PluginPart, PluginPreview } from '@wemblix/schema/integrations';

import type { rpc } from '../server/procedureCall';

/** Installs parts of a plugin, unless it is already installed. */
export async function installPlugin(
  call: typeof rpc,
  params: PluginRouteParams,
  preview: PluginPreview,
  parts: PluginPart[],
): Promise<void> {
  // Requests the list anew on each call, since an earlier list can't show an installation made
  // meanwhile.
  const findInstalled = async () =>
    pluginView(params, { preview, installs: await call('capabilities/list') }).install;
  if (await findInstalled()) return;
  const installed = call('capabilities/install', {
    kind: 'plugin',
    name: preview.name,
    source: preview.pinnedSource ?? params.source,
    pluginDigest: preview.digest,
    config: {},
    pluginParts: parts,
  });
  await settleCreation(installed, findInstalled);
}
