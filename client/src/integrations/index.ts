export {
  appConnectCard,
  appConnectedInput,
  appConnectPresentation,
  catalogItemAccounts,
  catalogItemKey,
  connectCatalogItem,
  connectedAccounts,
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
export {
  type AppsSnapshot,
  type ManagedApp,
  type Marketplace,
  marketplaceOf,
  type PluginSection,
  pluginSections,
  searchMarketplace,
  withAccount,
} from './integrationLists';
export {
  type BrowsablePlugins,
  brandKey,
  browsablePlugins,
  comparePlugins,
  filterPlugins,
  hasPluginConnector,
  installedPluginParts,
  managedAppFor,
  mcpServerReady,
  OTHER_PLUGINS,
  pluginCategories,
  pluginSkillCount,
  skillPacks,
} from './pluginCatalog';
export {
  keywordCategory,
  PLUGIN_CATEGORIES,
  PLUGIN_CATEGORY_KEYWORDS,
  PLUGIN_CATEGORY_MEMBERS,
  type PluginCategory,
  pluginCategory,
} from './pluginCategories';
export {
  gitImportParams,
  installedPluginParams,
  isManagedPlugin,
  managedPluginParams,
  type PluginRouteParams,
  pluginParams,
  pluginSite,
  sourceHref,
} from './pluginRoute';
export { matchesPluginQuery, matchesWordPrefixes } from './pluginSearch';
export {
  type PluginKnowledge,
  type PluginView,
  pluginView,
  skippedPluginParts,
} from './pluginView';
export {
  emptyToolSourceForm,
  isOwnMcpServer,
  mcpServerInput,
  type ToolSourceAuth,
  type ToolSourceForm,
  type ToolSourceKind,
  toolSourceInput,
  toolSourceProblem,
} from './toolSource';
