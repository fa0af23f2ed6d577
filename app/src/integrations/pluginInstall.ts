import { installedPluginParts, type PluginRouteParams } from '@wemblix/client/integrations';
import { type CreationAttempts, createOnce } from '@wemblix/client/spaces';
import type { CapabilityInstall, PluginPart, PluginPreview } from '@wemblix/schema/integrations';

import type { rpc } from '../server/procedureCall';

/** Installs parts of a plugin, and only once: the server may take longer than the app waits for it. */
export function createPluginInstaller(
  call: typeof rpc,
  { source, installedSource }: Pick<PluginRouteParams, 'source' | 'installedSource'>,
) {
  const attempts: CreationAttempts = {};
  return async (preview: PluginPreview, parts: PluginPart[]): Promise<void> => {
    const isSame = (other: CapabilityInstall) =>
      other.kind === 'plugin' &&
      (other.source === installedSource || other.source === preview.installedSource);
    await createOnce<CapabilityInstall, CapabilityInstall>(attempts, {
      list: async () => (await call('capabilities/list')).filter(isSame),
      create: () =>
        call('capabilities/install', {
          kind: 'plugin',
          name: preview.name,
          source: preview.pinnedSource ?? source,
          pluginDigest: preview.digest,
          config: {},
          pluginParts: parts,
        }),
      adapt: async (earlier) =>
        installedPluginParts(earlier.config).join() === parts.join()
          ? earlier
          : ((await call('capabilities/pluginParts', { id: earlier.id, parts })).install ??
            earlier),
    });
  };
}
