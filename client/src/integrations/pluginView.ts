import type {
  CapabilityInstall,
  ConnectionCatalogItem,
  McpServer,
  PluginMarketplaceEntry,
  PluginPart,
  PluginPreview,
} from '@wemblix/schema/integrations';
import { PluginPreviewSchema } from '@wemblix/schema/integrations';
import * as v from 'valibot';
import { installedPluginParts, managedAppFor } from './pluginCatalog';
import {
  gitImportParams,
  isManagedPlugin,
  type PluginRouteParams,
  pluginSite,
} from './pluginRoute';

/** What is known of a plugin on its screen. */
export interface PluginKnowledge {
  /** What the marketplace says of it, if it has it. */
  entry?: PluginMarketplaceEntry;
  /** What its source brings. */
  preview?: PluginPreview;
  catalog?: readonly ConnectionCatalogItem[];
  installs?: readonly CapabilityInstall[];
  servers?: readonly McpServer[];
}

export interface PluginView {
  name: string;
  description: string;
  logo?: string | null;
  site?: string | null;
  /** Where its files can be read: of what is installed, or would be. */
  sourceAddress: string;
  /** It extends an app, and is connected like that. */
  isManaged: boolean;
  /** The app, once marketplace and catalog have confirmed it. */
  app?: ConnectionCatalogItem;
  install?: CapabilityInstall;
  installedParts: PluginPart[];
  /** The tool servers that it has brought. */
  servers: McpServer[];
  details?: PluginPreview;
  skillsOnly: boolean;
  /** The part that the first button adds and removes. */
  mainPart: PluginPart;
}

/**
 * Any link can open the screen of a plugin, and name it as it likes. So name and looks come from the
 * marketplace, and from the plugin itself where that does not have it.
 */
export function pluginView(params: PluginRouteParams, known: PluginKnowledge): PluginView {
  const { preview, catalog = [], installs = [], servers = [] } = known;
  const { source, installedSource, managedConnectorId, managedSlug } = params;
  const isManaged = isManagedPlugin(params);
  const install = installs.find(
    (other) =>
      other.kind === 'plugin' &&
      (other.source === installedSource || other.source === preview?.installedSource),
  );
  // What a link calls installed can be another plugin than the one that it shows.
  const entry =
    install && install.source !== known.entry?.installedSource ? undefined : known.entry;
  const app = catalog.find(
    ({ connectorId, slug }) => connectorId === managedConnectorId && slug === managedSlug,
  );
  const ownApp = entry && app && managedAppFor(entry, catalog) === app ? app : undefined;

  const installedParts = install ? installedPluginParts(install.config) : [];
  const recorded = v.safeParse(PluginPreviewSchema, install?.config);
  const details = recorded.success ? recorded.output : preview;
  const skillsOnly =
    params.skillsOnly === '1' ||
    (!isManaged && details !== undefined && !details.mcpServers.length);

  return {
    name:
      ownApp?.name ??
      entry?.displayName ??
      install?.name ??
      details?.name ??
      gitImportParams(source).name,
    description: details?.description || entry?.description || '',
    logo: ownApp?.logo || entry?.logo,
    site: entry && pluginSite(entry),
    sourceAddress: install?.source ?? preview?.installedSource ?? source,
    isManaged,
    app: ownApp,
    install,
    installedParts,
    servers: installedParts.includes('connector')
      ? servers.filter(({ installId }) => installId === install?.id)
      : [],
    details,
    skillsOnly,
    mainPart: skillsOnly ? 'skills' : 'connector',
  };
}

/** What was left out of a plugin, by name. */
export const skippedPluginParts = (
  { skipped, builtinNames = [] }: PluginPreview,
  builtinLabel: (name: string) => string,
): string[] => [
  ...skipped.filter(({ kind }) => kind !== 'unsupported_field').map(({ name }) => name),
  ...builtinNames.map(builtinLabel),
];
