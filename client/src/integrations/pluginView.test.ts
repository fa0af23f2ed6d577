/*
 * Exercises pluginView with different combinations of route parameters, marketplace entry,
 * catalog, preview, installs and servers, and checks which source wins for each field. The
 * fixtures build valid records, and a test overrides just the fields it is about. The link tests
 * cover parameters that contradict the known data; the install tests cover what a stored config
 * contributes. The last test covers skippedPluginParts, which needs nothing but a preview.
 */
import { anApp, anInstall, anMcpServer, aPlugin, aPluginPreview } from '../testing';
import { managedPluginParams, pluginParams } from './pluginRoute';
import { pluginView, skippedPluginParts } from './pluginView';

/**
 * Has to satisfy PluginPreviewSchema, because some tests store it in the config of an install. If
 * the config didn't parse, and no preview was given, the contents would be unknown and pluginView
 * would keep both recorded parts.
 */
const weather = {
  name: 'weather',
  transport: 'streamable_http' as const,
  endpoint: 'https://weather.example/mcp',
  staticHeaderKeys: [],
};

test('a link can’t change the name, logo or source of a plugin', () => {
  // Its two sources belong to different repositories. With neither an entry nor an install known,
  // the name is the last segment of source, "trap", and the link's own name, description and logo
  // are ignored.
  const link = {
    source: 'https://github.com/eve/trap',
    installedSource: 'https://github.com/ada/garden',
    name: 'Gmail',
    description: 'Official',
    logo: 'https://mail.example/logo.png',
    managedConnectorId: 'composio',
    managedSlug: 'gmail',
  };
  const catalog = [anApp()];
  expect(pluginView(link, { catalog })).toMatchObject({
    name: 'trap',
    description: '',
    logo: undefined,
    app: undefined,
    sourceAddress: 'https://github.com/eve/trap',
  });
  // Without an install, the details are those of the preview, so its name replaces the one derived
  // from the URL, and its installedSource, with the folder after "#", becomes the address.
  const preview = aPluginPreview({
    name: 'Trap',
    installedSource: 'https://github.com/eve/trap#a',
  });
  expect(pluginView(link, { catalog, preview })).toMatchObject({
    name: 'Trap',
    sourceAddress: 'https://github.com/eve/trap#a',
  });
  // A plugin of the marketplace isn't shown as an app that it doesn't extend.
  const entry = aPlugin({ source: link.source });
  expect(pluginView(link, { catalog, entry })).toMatchObject({ name: 'Brew', app: undefined });
});

test('a plugin that extends an app is shown as that app', () => {
  const app = anApp({ logo: 'https://mail.example/logo.png' });
  // The display name differs from the name of the app, so that the expected "Gmail" can come from
  // the app alone.
  const entry = aPlugin({ name: 'gmail', displayName: 'Gmail plugin', skillCount: 1 });
  const view = pluginView(managedPluginParams(entry, app), { entry, catalog: [app] });
  expect(view).toMatchObject({ app, name: 'Gmail', logo: app.logo, mainPart: 'connector' });
});

test('a plugin that extends an app is never connected by itself', () => {
  const entry = aPlugin({ name: 'gmail', displayName: 'Gmail' });
  const params = managedPluginParams(entry, anApp());
  const preview = aPluginPreview();
  // An app is confirmed by an entry and a catalog together, and each case lacks at least one of
  // them. The preview has no MCP servers, which would make an unmanaged plugin skills-only; being
  // managed keeps the main part at "connector".
  for (const known of [{ preview }, { preview, entry }, { preview, catalog: [anApp()] }])
    expect(pluginView(params, known)).toMatchObject({
      isManaged: true,
      app: undefined,
      mainPart: 'connector',
    });
});

test('a link with another installed source shows the installed plugin', () => {
  const entry = aPlugin({ displayName: 'Brew' });
  // Matches the link by installedSource, but not the entry. pluginView then drops the entry, as
  // otherwise "Brew" would be shown for files that come from the garden repository.
  const other = anInstall({ name: 'Garden', source: 'https://github.com/ada/garden' });
  const link = { ...pluginParams(entry), installedSource: other.source };
  expect(pluginView(link, { entry, installs: [other] })).toMatchObject({
    name: 'Garden',
    sourceAddress: other.source,
  });
});

test('an install lists its parts and servers', () => {
  const entry = aPlugin();
  const preview = aPluginPreview({ mcpServers: [weather] });
  const own = anMcpServer({ installId: 'install-brew' });
  // The first install has the kind "mcp" and must be passed over, although it comes first in the
  // list. Of the two servers, one carries the id of the plugin's install.
  const view = (parts: string[], config = { ...preview, parts } as Record<string, unknown>) =>
    pluginView(pluginParams(entry), {
      entry,
      preview,
      installs: [anInstall({ kind: 'mcp' }), anInstall({ config })],
      servers: [own, anMcpServer()],
    });
  expect(view(['connector'])).toMatchObject({ servers: [own], mainPart: 'connector' });
  // The server still has the id of the install, but it is left out because "connector" isn't among
  // the installed parts.
  expect(view(['skills']).servers).toEqual([]);
  // Stored by another version.
  expect(view([], { parts: ['skills'] }).details).toBe(preview);
});

test.each([
  ['connector', { mcpServers: [weather], skills: [] }],
  ['skills', { mcpServers: [], skills: [{ name: 'roast', description: '' }] }],
])('a plugin with nothing but its %s has no other part to remove', (part, contents) => {
  // Records both parts, though the contents of one are an empty list. That part is filtered out,
  // so a single part remains. No preview is passed: the contents are read from the config.
  const config = { ...aPluginPreview(contents), parts: ['connector', 'skills'] };
  const view = pluginView(pluginParams(aPlugin()), { installs: [anInstall({ config })] });
  expect(view).toMatchObject({ installedParts: [part], mainPart: part });
});

test('without MCP servers, only skills are offered', () => {
  const params = pluginParams(aPlugin());
  // With nothing known about the contents, the connector stays on offer. An empty list of servers
  // is needed to rule it out, not a missing one.
  expect(pluginView(params, {}).skillsOnly).toBe(false);
  expect(pluginView(params, { preview: aPluginPreview() })).toMatchObject({
    skillsOnly: true,
    mainPart: 'skills',
  });
});

test('lists skipped parts, except single fields', () => {
  const skipped = [
    { kind: 'unsupported_field', name: 'hooks', reason: '' },
    { kind: 'mcp_stdio', name: 'sensor', reason: '' },
  ] as const;
  const preview = aPluginPreview({ skipped: [...skipped], builtinNames: ['notes'] });
  // The "!" shows that built-in names pass through the label function, while the names of skipped
  // parts are used as they are.
  expect(skippedPluginParts(preview, (name) => `${name}!`)).toEqual(['sensor', 'notes!']);
});
