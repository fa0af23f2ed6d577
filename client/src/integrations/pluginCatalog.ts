import type {
  CapabilityInstall,
  ConnectionCatalogItem,
  McpServer,
  PluginMarketplaceEntry,
  PluginPart,
} from '@wemblix/schema/integrations';
import { PluginPartSchema } from '@wemblix/schema/integrations';
import * as v from 'valibot';
import { catalogItemKey } from './appConnections';
import { PLUGIN_CATEGORIES, type PluginCategory } from './pluginCategories';
import { matchesPluginQuery } from './pluginSearch';

type Entries = readonly PluginMarketplaceEntry[];
type Catalog = readonly ConnectionCatalogItem[];

/** The filter for plugins without a category. */
export const OTHER_PLUGINS = 'other';

const lacks = ({ logo, description }: PluginMarketplaceEntry) =>
  (logo ? 0 : 2) + (description ? 0 : 1);

/** Sorts plugins with a logo and a description first. */
export const comparePlugins = (
  one: PluginMarketplaceEntry,
  other: PluginMarketplaceEntry,
): number =>
  lacks(one) - lacks(other) ||
  one.displayName.localeCompare(other.displayName) ||
  one.id.localeCompare(other.id);

/** Makes names comparable: "Google Drive", "google-drive" and "googledrive" are equal. */
export const brandKey = (text: string): string => text.toLowerCase().replace(/[^a-z\d]/g, '');

/** For each brand, the index of its first app in the catalog. */
const brandIndexes = new WeakMap<Catalog, ReadonlyMap<string, number>>();

function brandIndex(catalog: Catalog) {
  const known = brandIndexes.get(catalog);
  if (known) return known;
  const index = new Map<string, number>();
  catalog.forEach(({ name, slug }, place) => {
    for (const key of [brandKey(name), brandKey(slug)])
      if (key && !index.has(key)) index.set(key, place);
  });
  brandIndexes.set(catalog, index);
  return index;
}

/** The app that a plugin extends. */
export function managedAppFor(
  { displayName, name }: PluginMarketplaceEntry,
  catalog: Catalog,
): ConnectionCatalogItem | undefined {
  const index = brandIndex(catalog);
  const places = [displayName, name].map((text) => index.get(brandKey(text)) ?? catalog.length);
  return catalog[Math.min(...places)];
}

export interface BrowsablePlugins {
  /** Plugins with a connector of their own. */
  plugins: PluginMarketplaceEntry[];
  /** Plugins that add skills to an app, by the app's `catalogItemKey`. */
  pluginForApp: ReadonlyMap<string, PluginMarketplaceEntry>;
}

export function browsablePlugins(entries: Entries, catalog: Catalog): BrowsablePlugins {
  const plugins: PluginMarketplaceEntry[] = [];
  const pluginForApp = new Map<string, PluginMarketplaceEntry>();
  for (const entry of entries) {
    const app = managedAppFor(entry, catalog);
    if (!app) {
      if (entry.hasConnector) plugins.push(entry);
      continue;
    }
    const key = catalogItemKey(app);
    if (entry.skillCount > 0 && !pluginForApp.has(key)) pluginForApp.set(key, entry);
  }
  return { plugins, pluginForApp };
}

/** The plugins that contain only skills. */
export const skillPacks = (entries: Entries, query: string): PluginMarketplaceEntry[] =>
  entries.filter((entry) => !entry.hasConnector && matchesPluginQuery(entry, query));

export function pluginCategories(entries: Entries): PluginCategory[] {
  const present = new Set(entries.map(({ category }) => category));
  return PLUGIN_CATEGORIES.filter((category) => present.has(category));
}

const isInCategory = ({ category }: PluginMarketplaceEntry, chosen: string | undefined) =>
  !chosen || category === (chosen === OTHER_PLUGINS ? null : chosen);

/** The plugins of a category (or of all) that match a search. */
export const filterPlugins = (
  entries: Entries,
  query: string,
  chosen: string | undefined,
  labelOf: (category: string) => string,
): PluginMarketplaceEntry[] =>
  entries.filter(
    (entry) =>
      isInCategory(entry, chosen) &&
      matchesPluginQuery(entry, query, entry.category ? labelOf(entry.category) : undefined),
  );

// Installed plugins

type Installed = Pick<CapabilityInstall, 'config'>;

/** Plugins that were installed before parts existed have both. */
export function installedPluginParts({ parts }: CapabilityInstall['config']): PluginPart[] {
  const known = v.safeParse(v.array(PluginPartSchema), parts);
  return known.success ? known.output : ['connector', 'skills'];
}

export const hasPluginConnector = ({ config }: Installed): boolean =>
  installedPluginParts(config).includes('connector');

export function pluginSkillCount({ config }: Installed): number {
  const { skills } = config;
  return installedPluginParts(config).includes('skills') && Array.isArray(skills)
    ? skills.length
    : 0;
}

export const mcpServerReady = ({
  oauthStatus,
  health,
}: Pick<McpServer, 'oauthStatus' | 'health'>): boolean =>
  oauthStatus === 'connected' || health.status === 'ok';
