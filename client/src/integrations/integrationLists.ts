import type {
  Connection,
  ConnectionCatalogItem,
  PluginMarketplaceEntry,
} from '@wemblix/schema/integrations';
import { catalogItemKey } from './appConnections';
import { browsablePlugins, filterPlugins, OTHER_PLUGINS, pluginCategories } from './pluginCatalog';
import { PLUGIN_CATEGORIES, type PluginCategory } from './pluginCategories';
import { matchesWordPrefixes } from './pluginSearch';

/** The apps that can be connected, and the user's accounts. */
export interface AppsSnapshot {
  catalog: readonly ConnectionCatalogItem[];
  connections: readonly Connection[];
}

/** Adds or updates an account. */
export function withAccount({ catalog, connections }: AppsSnapshot, account: Connection) {
  const isKnown = connections.some(({ id }) => id === account.id);
  const accounts = isKnown
    ? connections.map((other) => (other.id === account.id ? account : other))
    : [...connections, account];
  const { connectorId, provider } = account;
  const connected = accounts.some(
    (other) =>
      other.connectorId === connectorId &&
      other.provider === provider &&
      other.status === 'connected',
  );
  return {
    catalog: catalog.map((item) =>
      item.connectorId === connectorId && item.slug === provider ? { ...item, connected } : item,
    ),
    connections: accounts,
  };
}

/** An app with a plugin that adds skills to it. */
export interface ManagedApp {
  app: ConnectionCatalogItem;
  plugin: PluginMarketplaceEntry;
}

export interface Marketplace {
  plugins: readonly PluginMarketplaceEntry[];
  managedApps: readonly ManagedApp[];
  pluginForApp: ReadonlyMap<string, PluginMarketplaceEntry>;
  categories: readonly PluginCategory[];
}

/** Splits the marketplace into plugins of their own, and plugins that extend an app. */
export function marketplaceOf(
  entries: readonly PluginMarketplaceEntry[],
  catalog: readonly ConnectionCatalogItem[],
): Marketplace {
  const { plugins, pluginForApp } = browsablePlugins(entries, catalog);
  const managedApps = catalog.flatMap((app) => {
    const plugin = pluginForApp.get(catalogItemKey(app));
    return plugin ? [{ app, plugin }] : [];
  });
  const categories = pluginCategories([...plugins, ...pluginForApp.values()]);
  return { plugins, managedApps, pluginForApp, categories };
}

export interface PluginSection {
  category: PluginCategory | typeof OTHER_PLUGINS;
  plugins: PluginMarketplaceEntry[];
}

/** The plugins by category. Those without a category come last. */
export const pluginSections = (plugins: readonly PluginMarketplaceEntry[]): PluginSection[] =>
  ([...PLUGIN_CATEGORIES, OTHER_PLUGINS] as const)
    .map((category) => ({
      category,
      plugins: filterPlugins(plugins, '', category, () => ''),
    }))
    .filter((section) => section.plugins.length > 0);

/** Searches the marketplace. Apps have their own search, and are included only in a category. */
export function searchMarketplace(
  { plugins, managedApps }: Marketplace,
  query: string,
  category: string,
  labelOf: (category: string) => string,
): { plugins: PluginMarketplaceEntry[]; managedApps: ManagedApp[] } {
  const find = (entries: readonly PluginMarketplaceEntry[], text: string) =>
    filterPlugins(entries, text, category, labelOf);
  return {
    plugins: find(plugins, query),
    managedApps: managedApps.filter(
      ({ app, plugin }) =>
        category && find([plugin], matchesWordPrefixes(app.name, query) ? '' : query).length > 0,
    ),
  };
}
