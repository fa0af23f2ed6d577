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

/** The data that is available for the plugin screen. */
export interface PluginKnowledge {
  /** The entry in the marketplace, if any. */
  entry?: PluginMarketplaceEntry;
  /** The contents of the source. */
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
  /** Where its files can be read: those installed, or those that would be. */
  sourceAddress: string;
  /** The plugin extends an app, and is connected like that app. */
  isManaged: boolean;
  /** The app, if marketplace and catalog confirm it. */
  app?: ConnectionCatalogItem;
  install?: CapabilityInstall;
  installedParts: PluginPart[];
  /** The MCP servers that the plugin has added. */
  servers: McpServer[];
  details?: PluginPreview;
  skillsOnly: boolean;
  /** The part that the main button installs and removes. */
  mainPart: PluginPart;
}

/**
 * Combines the data of the plugin screen. Route parameters are untrusted, since any link can open
 * the screen. So the name and logo come from the marketplace, or else from the plugin itself.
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
  // A link can combine the source of one plugin with the installed source of another.
  const entry =
    install && install.source !== known.entry?.installedSource ? undefined : known.entry;
  const app = catalog.find(
    ({ connectorId, slug }) => connectorId === managedConnectorId && slug === managedSlug,
  );
  const ownApp = entry && app && managedAppFor(entry, catalog) === app ? app : undefined;

  const recorded = v.safeParse(PluginPreviewSchema, install?.config);
  const details = recorded.success ? recorded.output : preview;
  const contents = { connector: details?.mcpServers, skills: details?.skills };
  // Other clients may have installed a part in which the plugin has nothing.
  const installedParts = install
    ? installedPluginParts(install.config).filter((part) => contents[part]?.length !== 0)
    : [];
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

/** The names of the parts that can't be installed. */
export const skippedPluginParts = (
  { skipped, builtinNames = [] }: PluginPreview,
  builtinLabel: (name: string) => string,
): string[] => [
  ...skipped.filter(({ kind }) => kind !== 'unsupported_field').map(({ name }) => name),
  ...builtinNames.map(builtinLabel),
];
