import type {
  CapabilityInstall,
  ConnectionCatalogItem,
  PluginMarketplaceEntry,
} from '@wemblix/schema/integrations';
import { CODE_HOST_DOMAIN } from '@wemblix/schema/shared';

/** The parameters of the plugin screen. */
export type PluginRouteParams = {
  /** The source to preview and install. */
  source: string;
  /** The source that an installed copy has. */
  installedSource: string;
  name: string;
  description?: string;
  logo?: string;
  /** The site whose icon replaces a missing logo. */
  site?: string;
  // The app that the plugin extends
  managedConnectorId?: string;
  managedSlug?: string;
  /** "1" to offer only the skills of the plugin. */
  skillsOnly?: string;
};

/** Whether the plugin extends an app, and is connected like that app. */
export const isManagedPlugin = ({ managedConnectorId }: PluginRouteParams): boolean =>
  managedConnectorId !== undefined;

/** The site whose icon represents the plugin. Code hosts are excluded. */
export function pluginSite({
  domains,
  homepage,
}: Pick<PluginMarketplaceEntry, 'domains' | 'homepage'>): string | null {
  const [host] = (domains[0] ?? '').replace(/^https?:\/\//, '').split('/');
  if (host) return `https://${host}`;
  if (!homepage || !URL.canParse(homepage)) return null;
  const { hostname, origin } = new URL(homepage);
  return `.${hostname}`.endsWith(`.${CODE_HOST_DOMAIN}`) ? null : origin;
}

export function pluginParams(entry: PluginMarketplaceEntry): PluginRouteParams {
  const { source, installedSource, displayName: name, description, logo } = entry;
  const site = pluginSite(entry);
  return {
    source,
    installedSource,
    name,
    ...(description && { description }),
    ...(logo && { logo }),
    ...(site && { site }),
  };
}

/** The parameters of a plugin that extends an app, and is shown as that app. */
export const managedPluginParams = (
  entry: PluginMarketplaceEntry,
  { name, logo, connectorId, slug }: ConnectionCatalogItem,
): PluginRouteParams => ({
  ...pluginParams(entry),
  name,
  ...(logo && { logo }),
  managedConnectorId: connectorId,
  managedSlug: slug,
});

/** The parameters of an installed plugin, even if the marketplace no longer lists it. */
export function installedPluginParams(
  { source, name }: Pick<CapabilityInstall, 'source' | 'name'>,
  entries: readonly PluginMarketplaceEntry[],
): PluginRouteParams {
  const entry = entries.find(({ installedSource }) => installedSource === source);
  return entry ? pluginParams(entry) : { source, installedSource: source, name };
}

/** The parameters for a repository whose URL the user has entered. */
export function gitImportParams(address: string): PluginRouteParams {
  const source = address.trim().replace(/\/$/, '');
  return { source, installedSource: source, name: source.split('/').at(-1) || source };
}

/** The web page with the files of a plugin. */
export function sourceHref(installedSource: string, sha?: string | null): string {
  const [repository = '', folder] = installedSource.split('#');
  return folder ? `${repository}/tree/${sha || 'HEAD'}/${folder}` : repository;
}
