import type { ConnectionCatalogItem } from '@wemblix/schema/integrations';

import { matchesSearchQuery } from '../text';

/** The apps that are listed first, in display order. */
export const FEATURED_CONNECTOR_IDS = [
  'gmail',
  'google-calendar',
  'google-drive',
  'slack',
  'notion',
] as const;
export type FeaturedConnectorId = (typeof FEATURED_CONNECTOR_IDS)[number];

export const FEATURED_CONNECTOR_LABELS: Readonly<Record<FeaturedConnectorId, string>> = {
  gmail: 'Gmail',
  'google-calendar': 'Google Calendar',
  'google-drive': 'Google Drive',
  slack: 'Slack',
  notion: 'Notion',
};

/** The normalized names that catalogs and bots use for these apps. */
const FEATURED_KEYS: Readonly<Record<FeaturedConnectorId, readonly string[]>> = {
  gmail: ['gmail', 'googlemail'],
  'google-calendar': ['googlecalendar', 'gcal'],
  'google-drive': ['googledrive', 'gdrive'],
  slack: ['slack', 'slackbot'],
  notion: ['notion', 'notionso'],
};

/** The number of apps that the catalog shows at first, and adds each time. */
export const CONNECTION_CATALOG_PAGE_SIZE = 60;
/** Shown, translated, if the server offers no apps. */
export const EMPTY_PLUGIN_CATALOG_MESSAGE =
  'Configure a plugin catalog on the server to connect apps.';

/** Makes names comparable: "Google Mail", "google_mail" and "google-mail" are equal. */
export const normalizeConnectorKey = (text: string): string =>
  text.toLowerCase().replace(/[^a-z\d]+/g, '');

export function matchFeaturedConnectorId(text: string): FeaturedConnectorId | null {
  const key = normalizeConnectorKey(text);
  return FEATURED_CONNECTOR_IDS.find((id) => FEATURED_KEYS[id].includes(key)) ?? null;
}

/** Whether two names refer to the same app. */
export function featuredConnectorProvidersMatch(a: string, b: string): boolean {
  if (a === b) return true;
  const featured = matchFeaturedConnectorId(a);
  return featured !== null && featured === matchFeaturedConnectorId(b);
}

type Catalog = readonly ConnectionCatalogItem[];

export const resolveFeaturedCatalogItem = (
  id: FeaturedConnectorId,
  catalog: Catalog,
): ConnectionCatalogItem | undefined =>
  catalog.find(
    ({ slug, name }) =>
      matchFeaturedConnectorId(slug) === id || matchFeaturedConnectorId(name) === id,
  );

export interface FeaturedConnectorTile {
  id: FeaturedConnectorId;
  label: string;
  item?: ConnectionCatalogItem;
  /** The server has a catalog, but it doesn't include this app. */
  missing: boolean;
}

export const buildFeaturedConnectorTiles = (catalog: Catalog): FeaturedConnectorTile[] =>
  FEATURED_CONNECTOR_IDS.map((id) => {
    const item = resolveFeaturedCatalogItem(id, catalog);
    return {
      id,
      label: FEATURED_CONNECTOR_LABELS[id],
      item,
      missing: catalog.length > 0 && !item,
    };
  });

/** The apps that match a search. Without a query, those that aren't featured. */
export function filterConnectionCatalogItems(
  catalog: Catalog,
  query: string,
): ConnectionCatalogItem[] {
  const wanted = query.trim().toLowerCase();
  if (!wanted)
    return catalog.filter(
      ({ slug, name }) => !matchFeaturedConnectorId(slug) && !matchFeaturedConnectorId(name),
    );
  // All apps contain the id of their connector, so only the whole id matches.
  return catalog.filter(
    ({ slug, name, connectorId }) =>
      matchesSearchQuery(query, name, slug) || connectorId.toLowerCase() === wanted,
  );
}

/** Finds the app that a bot refers to by name. */
export function matchAppCatalog(
  catalog: Catalog,
  query: string,
): ConnectionCatalogItem | undefined {
  const wanted = query.trim().toLowerCase();
  return (
    catalog.find(
      ({ slug, name }) => slug.toLowerCase() === wanted || name.toLowerCase() === wanted,
    ) ?? catalog.find(({ slug }) => featuredConnectorProvidersMatch(slug, wanted))
  );
}
