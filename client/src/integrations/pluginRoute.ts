import type {
  CapabilityInstall,
  ConnectionCatalogItem,
  PluginMarketplaceEntry,
} from '@wemblix/schema/integrations';
import { CODE_HOST_DOMAIN } from '@wemblix/schema/shared';

/** What the screen of a plugin is told by the list that opens it. */
export type PluginRouteParams = {
  /** What is previewed and installed. */
  source: string;
  /** The source under which an installed copy is known. */
  installedSource: string;
  name: string;
  description?: string;
  logo?: string;
  /** The origin whose icon stands in for a missing logo. */
  site?: string;
  // Both of the app that the plugin extends.
  managedConnectorId?: string;
  managedSlug?: string;
  /** "1" where only its skills matter. */
  skillsOnly?: string;
};

/** Is the plugin to be connected like the app that it extends? */
export const isManagedPlugin = ({ managedConnectorId }: PluginRouteParams): boolean =>
  managedConnectorId !== undefined;

/** The site that shows the plugin's icon. A repository has none of its own. */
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

/** For a plugin that extends an app: it is shown as that app. */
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

/** For an installed plugin, which the marketplace may no longer have. */
export function installedPluginParams(
  { source, name }: Pick<CapabilityInstall, 'source' | 'name'>,
  entries: readonly PluginMarketplaceEntry[],
): PluginRouteParams {
  const entry = entries.find(({ installedSource }) => installedSource === source);
  return entry ? pluginParams(entry) : { source, installedSource: source, name };
}

/** For a repository whose address the user has typed. */
export function gitImportParams(address: string): PluginRouteParams {
  const source = address.trim().replace(/\/$/, '');
  return { source, installedSource: source, name: source.split('/').at(-1) || source };
}

/** Where the files of a plugin can be read. */
export function sourceHref(installedSource: string, sha?: string | null): string {
  const [repository = '', folder] = installedSource.split('#');
  return folder ? `${repository}/tree/${sha || 'HEAD'}/${folder}` : repository;
}
