/*
 * Assigns marketplace plugins to a fixed set of categories. A list of well-known plugin names is
 * consulted first, then a map from registry wording to categories, and a plugin found in neither
 * has no category. Keywords go through the same map, but that lookup yields the keyword itself,
 * which still has to be mapped. Map keys are lowercase and matched exactly, so new ones must be
 * written that way.
 */
import type { PluginMarketplaceEntry } from '@wemblix/schema/integrations';

/** In display order. */
export const PLUGIN_CATEGORIES = [
  'productivity',
  'communication',
  'sales',
  'marketing',
  'finance',
  'people',
  'design',
  'code',
  'data',
  'ops',
] as const;
/**
 * Derived from the list, so a new category needs only one entry there, after which the compiler
 * demands a member list for it. Without `as const` this would be plain `string` and that check
 * would be lost.
 */
export type PluginCategory = (typeof PLUGIN_CATEGORIES)[number];

/** Maps the categories of registries, and the keywords of plugins. */
export const PLUGIN_CATEGORY_KEYWORDS: ReadonlyMap<string, PluginCategory> = new Map([
  ['productivity', 'productivity'],
  ['development', 'code'],
  ['developer-tools', 'code'],
  ['deployment', 'ops'],
  ['monitoring', 'ops'],
  ['observability', 'ops'],
  ['security', 'ops'],
  ['database', 'data'],
  ['media', 'design'],
  ['design', 'design'],
  ['marketing', 'marketing'],
  ['finance', 'finance'],
  ['customer & sales', 'sales'],
  ['communication', 'communication'],
  ['design & creative', 'design'],
  ['databases', 'data'],
  ['monitoring & analytics', 'data'],
  ['development tools', 'code'],
  ['ai & machine learning', 'code'],
  ['cloud & infrastructure', 'ops'],
]);

/** The category of well-known plugins, which overrides that of the registry. */
export const PLUGIN_CATEGORY_MEMBERS: Readonly<Record<PluginCategory, readonly string[]>> = {
  productivity: [
    ...['google-drive', 'google-calendar', 'google-docs', 'google-sheets', 'google-slides'],
    ...['outlook-calendar', 'onedrive', 'sharepoint', 'todoist', 'calendly', 'calcom'],
    ...['smartsheet', 'wrike', 'coda', 'guru', 'craft', 'mem', 'readwise', 'trello', 'lark'],
    ...['feishu', 'zoom', 'fireflies', 'otter', 'fathom', 'circleback', 'plaud', 'docusign'],
    ...['typeform', 'jotform', 'gamma', 'quo'],
  ],
  communication: [
    ...['gmail', 'outlook', 'teams', 'whatsapp-business', 'ringcentral-phone'],
    ...['ringcentral-chat', 'intercom', 'zoho-desk', 'x', 'stable'],
  ],
  sales: [
    ...['salesforce', 'salesforce-headless-360', 'hubspot', 'gong', 'clay', 'outreach'],
    ...['amplemarket', 'attio', 'hunter', 'zoho-crm', 'highlevel', 'pitchbook'],
    ...['shopify-store', 'jobber'],
  ],
  marketing: [
    ...['google-ads', 'klaviyo', 'customer-io', 'mailerlite', 'brevo', 'semrush', 'ahrefs'],
    ...['similarweb', 'x-ads', 'meta-ads', 'tiktok-for-business', 'buffer', 'beehiiv'],
    ...['meltwater', 'profound', 'helena', 'omneky', 'godaddy'],
  ],
  finance: [
    ...['stripe', 'navan', 'brex', 'xero', 'finance', 'webull', 'sp-global'],
    ...['interactive-brokers', 'daloopa', 'robinhood', 'coinbase', 'etoro-trading', 'x-money'],
    ...['quickbooks-online', 'zoho-books', 'square', 'finary'],
  ],
  people: ['ashby', 'greenhouse', 'juicebox', 'upwork', 'workable', 'workday', 'gusto'],
  design: ['figma', 'framer', 'excalidraw', 'canva', 'videogen', 'html-css-to-image'],
  code: ['github', 'playwright'],
  data: [
    ...['google-cloud-bigquery', 'power-bi', 'databricks-genie-one', 'posthog-mcp'],
    ...['statsig'],
  ],
  ops: ['vanta', 'tailscale', 'servicenow'],
};

/** The first keyword that maps to a category. */
export const keywordCategory = (keywords: readonly string[]): string | undefined =>
  keywords
    .map((keyword) => keyword.trim().toLowerCase())
    .find((keyword) => PLUGIN_CATEGORY_KEYWORDS.has(keyword));

/**
 * The name must equal a listed one exactly. For "brew", which is unlisted, "development tools"
 * gives "code", but "Development Tools" gives null because nothing is lowercased here. Don't pass
 * a result back in as `category`: "code", "data", "ops", "sales" and "people" are not keys of the
 * map, so an unlisted plugin would end up with null. If a name were in two member lists, the
 * category that is earlier in display order would win. Plugins with null are those that the
 * `OTHER_PLUGINS` filter selects.
 */
export const pluginCategory = ({
  name,
  category,
}: Pick<PluginMarketplaceEntry, 'name' | 'category'>): PluginCategory | null =>
  PLUGIN_CATEGORIES.find((other) => PLUGIN_CATEGORY_MEMBERS[other].includes(name)) ??
  PLUGIN_CATEGORY_KEYWORDS.get(category ?? '') ??
  null;
