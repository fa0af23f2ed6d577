export {
  appConnectCard,
  appConnectedInput,
  appConnectPresentation,
  catalogItemAccounts,
  catalogItemKey,
  connectCatalogItem,
  connectedAppBlocks,
  isCatalogItemConnected,
  matchesAppConnection,
  nextCatalogAccountLabel,
} from './appConnections';
export {
  type CompleteConnection,
  type ConnectionWaitOptions,
  type ConnectionWaitResult,
  type OnWake,
  waitForConnection,
} from './connectionWait';
export {
  buildFeaturedConnectorTiles,
  CONNECTION_CATALOG_PAGE_SIZE,
  EMPTY_PLUGIN_CATALOG_MESSAGE,
  FEATURED_CONNECTOR_IDS,
  FEATURED_CONNECTOR_LABELS,
  type FeaturedConnectorId,
  type FeaturedConnectorTile,
  featuredConnectorProvidersMatch,
  filterConnectionCatalogItems,
  matchAppCatalog,
  matchFeaturedConnectorId,
  normalizeConnectorKey,
  resolveFeaturedCatalogItem,
} from './featuredApps';
export { deriveMcpSlug } from './mcpSlug';
