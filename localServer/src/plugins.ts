/*
 * Simulates a plugin marketplace and the installation of plugins and other capabilities. A source
 * address leads to a preview, whose digest must match before the preview is copied into an
 * install. Selecting parts then decides which tool servers the install adds to the bot context, so
 * installs and servers must change together. The last functions fill the marketplace with samples
 * through one shared helper.
 */
import { randomUUID } from 'node:crypto';
import { ORPCError } from '@orpc/server';
import { aPlugin, aPluginPreview } from '@wemblix/client/testing';
import type { ProcedureInput } from '@wemblix/schema/contract';
import type {
  CapabilityInstall,
  PluginMarketplaceEntry,
  PluginPart,
  PluginPreview,
} from '@wemblix/schema/integrations';
import { notFound } from './notFound';
import { healthOf } from './toolServers';
import type { World } from './world';

/** The plugin marketplace and the installed plugins. */
export function createPlugins() {
  return {
    entries: [] as PluginMarketplaceEntry[],
    /** By source address. */
    previews: new Map<string, PluginPreview>(),
    /** Registries that are simulated as unreachable, so that their plugins are missing. */
    unavailableRegistries: [] as string[],
    installs: new Map<string, CapabilityInstall>(),
  };
}
export type Plugins = ReturnType<typeof createPlugins>;

/**
 * Entries of an unreachable registry are hidden, while their previews stay, so such a plugin is
 * still found by its address.
 */
export const marketplaceCatalog = ({ entries, unavailableRegistries }: Plugins) => ({
  entries: entries.filter(({ registry }) => !unavailableRegistries.includes(registry)),
  unavailableRegistries,
  skippedEntries: 0,
});

export function pluginPreview({ previews }: Plugins, source: string): PluginPreview {
  const preview = previews.get(source.trim().replace(/\.git$/, ''));
  if (!preview) throw notFound('No plugin was found at this address');
  return preview;
}

function requireAddress(source: string) {
  if (!/^https:\/\/[^\s/]+\.[^\s/]+/.test(source))
    throw new ORPCError('BAD_REQUEST', { message: 'Enter an https:// address' });
}

type InstallInput = ProcedureInput<'capabilities/install'>;

export function install(world: World, spaceId: string, input: InstallInput): CapabilityInstall {
  const { kind, name, source, config = {}, credential, pluginDigest, pluginParts } = input;
  const isPlugin = kind === 'plugin';
  const preview = isPlugin ? pluginPreview(world.plugins, source) : undefined;
  // The client sends the digest of the preview that the user saw. A different one means that the
  // plugin changed in between, so nothing is installed.
  if (preview && preview.digest !== pluginDigest)
    throw new ORPCError('CONFLICT', { message: 'The plugin has changed. Look at it again.' });
  // A plugin has already been found by its address in the previews; other kinds are checked by
  // form alone.
  if (!isPlugin) requireAddress(source);
  // For a plugin, the config is a copy of the preview, from which the servers are later taken. Of
  // the credential, only its presence is recorded.
  const made: CapabilityInstall = {
    id: randomUUID(),
    kind,
    name,
    source: preview?.installedSource ?? source,
    version: preview?.version ?? null,
    digest: pluginDigest ?? null,
    secretConfigured: Boolean(credential),
    config: preview ? { ...preview } : config,
    availability: { allSpaces: true, spaceIds: [spaceId] },
    createdAt: new Date().toISOString(),
  };
  // Must come before the parts are set, because that function looks the install up by id.
  world.plugins.installs.set(made.id, made);
  // Without a selection, a plugin gets both its connector and its skills. Other kinds are returned
  // as made, and no server is added for them here.
  return preview ? setParts(world, made.id, pluginParts ?? ['connector', 'skills'])! : made;
}

/** Selects parts of a plugin. Without any part, the plugin is removed. */
export function setParts(world: World, id: string, parts: PluginPart[]): CapabilityInstall | null {
  const { installs } = world.plugins;
  const install = installs.get(id);
  if (!install) throw notFound('This plugin is gone');
  // Clears the servers of the earlier selection first. Otherwise, choosing the connector twice
  // would add servers with the same ids again.
  removeServers(world, id);
  if (parts.length === 0) {
    installs.delete(id);
    return null;
  }
  // A new object replaces the stored one. Its config keeps the server descriptions even when the
  // connector is not selected, so that a later call can add the servers again.
  const changed = { ...install, config: { ...install.config, parts } };
  installs.set(id, changed);
  const { mcpServers = [] } = install.config as Partial<PluginPreview>;
  const [spaceId = ''] = install.availability?.spaceIds ?? [];
  // Without 'connector' the loop runs over nothing, and the servers removed above stay away.
  for (const { name, transport, endpoint } of parts.includes('connector') ? mcpServers : [])
    world.botContext.addServer({
      id: `${id}-${name}`,
      installId: id,
      spaceId,
      name: `${install.config.name}: ${name}`,
      transport,
      endpoint,
      health: healthOf(endpoint),
    });
  return changed;
}

export function removeServers({ botContext: { servers } }: World, installId: string): void {
  // Empties and refills the same array, so that other holders of the array see the change too.
  servers.splice(0, servers.length, ...servers.filter((other) => other.installId !== installId));
}

/**
 * The two lists also give the counts in the entry: servers make it a connector, and the number of
 * skills is the skill count.
 */
interface SamplePlugin extends Partial<PluginMarketplaceEntry> {
  skills?: string[];
  servers?: string[];
}

/** Adds a plugin to the marketplace. */
function offer(
  { entries, previews }: Plugins,
  { skills = [], servers = [], ...own }: SamplePlugin,
) {
  const entry = aPlugin({ ...own, hasConnector: servers.length > 0, skillCount: skills.length });
  entries.push(entry);
  const { name, description, source, installedSource } = entry;
  previews.set(source, {
    ...aPluginPreview({ name, description, installedSource }),
    skills: skills.map((skill) => ({ name: skill, description: `Knows all about ${skill}` })),
    mcpServers: servers.map((host) => ({
      name: host.split('.')[0]!,
      transport: 'streamable_http',
      endpoint: `https://${host}/mcp`,
      staticHeaderKeys: [],
    })),
  });
}

/** A repository outside of the marketplace. */
const REPOSITORY = 'https://github.com/ada/garden';

/**
 * The samples cover plugins with servers, with skills and with both, and two registries, so that
 * one can be made unavailable while the other still has entries.
 */
export function fillPlugins(plugins: Plugins): void {
  const add = (plugin: SamplePlugin) => offer(plugins, plugin);
  const brew = { displayName: 'Brew', description: 'Orders coffee for the whole office' };
  add({ ...brew, name: 'brew', category: 'productivity', servers: ['brew.example'] });
  const ledger = { displayName: 'Ledgerly', description: 'Invoices and receipts in one place' };
  add({ ...ledger, category: 'finance', name: 'ledgerly', servers: ['books.private.example'] });
  const shelf = { displayName: 'Shelf', description: 'Counts what is left in the store room' };
  add({ ...shelf, category: 'ops', name: 'shelf', servers: ['shelf.example'], skills: ['stock'] });
  const atlas = { displayName: 'Atlas', description: 'Maps, timetables and the weather' };
  add({ ...atlas, name: 'atlas', servers: ['atlas.example'], registry: 'community' });
  for (const [name, displayName] of [
    ['rota', 'Rota'],
    ['minutes', 'Minutes'],
    ['kanban', 'Kanban'],
    ['forms', 'Paper Forms'],
  ] as const)
    add({ name, displayName, category: 'productivity', servers: [`${name}.example`] });
  const mail = { displayName: 'Gmail', description: 'Teaches bots to write as you do' };
  add({ ...mail, name: 'gmail', servers: ['mail.example'], skills: ['short replies', 'labels'] });
  const letters = { displayName: 'Letters', description: 'Good letters for every occasion' };
  // No servers here, so the entry has no connector, and selecting that part adds nothing to the
  // bot context.
  add({ ...letters, name: 'letters', skills: ['thanks', 'reminders', 'invitations'] });
  const bakery = { displayName: 'Bakery', description: 'Recipes for two or two hundred' };
  add({ ...bakery, name: 'bakery', skills: ['bread', 'cakes'], registry: 'community' });

  const plants = ['sowing', 'pruning', 'composting', 'watering', 'harvest', 'seeds', 'frost'];
  // Only a preview is stored and no entry, so the catalog does not list this plugin; it can be
  // found by its address alone.
  plugins.previews.set(REPOSITORY, {
    ...aPluginPreview({
      name: 'garden',
      description: 'Looks after a vegetable garden',
      installedSource: REPOSITORY,
      builtinNames: ['meeting-notes'],
    }),
    skills: plants.map((name) => ({ name, description: `When and how: ${name}` })),
    mcpServers: [
      {
        name: 'weather',
        transport: 'streamable_http',
        endpoint: 'https://weather.example/mcp',
        staticHeaderKeys: [],
      },
    ],
    skipped: [{ kind: 'mcp_stdio', name: 'soil-sensor', reason: 'Runs a program' }],
  });
}

/** Adds many plugins, for tests of long lists. */
export function addPlugins({ plugins }: World, count: number): void {
  // Names count from 1 while the index counts from 0: plugin-1 has no category and plugin-2 has
  // 'data'.
  for (let index = 0; index < count; index += 1)
    offer(plugins, {
      name: `plugin-${index + 1}`,
      displayName: `Plugin ${index + 1}`,
      description: 'One of many',
      category: index % 2 ? 'data' : null,
      servers: [`plugin-${index + 1}.example`],
    });
}
