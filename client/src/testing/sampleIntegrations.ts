/*
 * Builds integration records from defaults that the caller can override. Each builder spreads
 * `own` last, so a given field wins. The spread is shallow: a given object or array replaces the
 * default one as a whole. Where a default is derived from another field, the builder reads that
 * field from `own` first.
 */
import type {
  CapabilityInstall,
  Connection,
  ConnectionCatalogItem,
  McpServer,
  PluginMarketplaceEntry,
  PluginPreview,
} from '@wemblix/schema/integrations';
import { SAMPLE_TIME } from './sampleRecords';

/**
 * The slug follows the name: "Team Notes" gives `team-notes`. A given `slug` replaces it.
 */
export const anApp = (own: Partial<ConnectionCatalogItem> = {}): ConnectionCatalogItem => ({
  connectorId: 'composio',
  slug: (own.name ?? 'Gmail').toLowerCase().replace(/ /g, '-'),
  name: 'Gmail',
  logo: null,
  connected: false,
  noAuth: false,
  ...own,
});

export const anAppAccount = (own: Partial<Connection> = {}): Connection => ({
  id: 'connection-gmail',
  connectorId: 'composio',
  provider: 'gmail',
  displayName: 'Gmail',
  status: 'connected',
  capabilities: [],
  createdAt: SAMPLE_TIME,
  ...own,
});

export function aPlugin(own: Partial<PluginMarketplaceEntry> = {}): PluginMarketplaceEntry {
  // Needed before the object is built, because `id` and `source` contain it: the name "tea" gives
  // the id `sample:tea`. `displayName` stays "Brew" unless it is given too.
  const name = own.name ?? 'brew';
  // The two source fields are equal by default; overriding one leaves the other unchanged.
  const source = `https://plugins.example/${name}`;
  return {
    id: `sample:${name}`,
    name,
    displayName: 'Brew',
    description: '',
    keywords: [],
    category: null,
    logo: null,
    homepage: null,
    domains: [],
    registry: 'sample',
    source,
    installedSource: source,
    hasConnector: true,
    skillCount: 0,
    ...own,
  };
}

export const aPluginPreview = (own: Partial<PluginPreview> = {}): PluginPreview => ({
  format: 'agent-plugins',
  name: 'brew',
  version: null,
  description: '',
  author: null,
  homepage: null,
  repository: null,
  license: null,
  keywords: [],
  resolvedSha: '0'.repeat(40),
  digest: `sha256:${'0'.repeat(64)}`,
  skills: [],
  mcpServers: [],
  skipped: [],
  ...own,
});

/**
 * The default `source` equals that of `aPlugin()`. It is a fixed text, so a new `name` doesn't
 * change it.
 */
export const anInstall = (own: Partial<CapabilityInstall> = {}): CapabilityInstall => ({
  id: 'install-brew',
  kind: 'plugin',
  name: 'Brew',
  source: 'https://plugins.example/brew',
  version: null,
  digest: null,
  secretConfigured: false,
  config: {},
  createdAt: SAMPLE_TIME,
  ...own,
});

export const anMcpServer = (own: Partial<McpServer> = {}): McpServer => ({
  id: 'server-weather',
  spaceId: 'space-home',
  slug: 'weather',
  name: 'Weather',
  description: '',
  transport: 'streamable_http',
  endpoint: 'https://weather.example/mcp',
  command: null,
  hasArgs: false,
  envKeys: [],
  fileKeys: [],
  headerKeys: [],
  hasSecret: false,
  oauthStatus: 'none',
  oauthClientId: null,
  health: { status: 'ok', message: null, toolCount: 3, checkedAt: SAMPLE_TIME },
  enabled: true,
  revision: 1,
  allBots: true,
  createdAt: SAMPLE_TIME,
  updatedAt: SAMPLE_TIME,
  ...own,
});
