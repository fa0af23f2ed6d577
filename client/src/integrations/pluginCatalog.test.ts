/*
 * Checks the plugin marketplace from raw entries to what is shown: text search, category
 * assignment, sort order, pairing with apps, filtering, and reading installed parts and URLs. Most
 * tests build entries with factories from `../testing` and override only the fields that decide
 * the result, so a changed factory default can alter what a case proves. The tests share no state.
 */
import { anApp, anInstall, aPlugin, aPluginPreview } from '../testing';
import {
  browsablePlugins,
  comparePlugins,
  filterPlugins,
  hasPluginConnector,
  managedAppFor,
  OTHER_PLUGINS,
  pluginSkillCount,
} from './pluginCatalog';
import { keywordCategory, PLUGIN_CATEGORY_MEMBERS, pluginCategory } from './pluginCategories';
import { gitImportParams, pluginSite, sourceHref } from './pluginRoute';
import { matchesPluginQuery, matchesWordPrefixes } from './pluginSearch';

// A query word must start a word of the text, so "rive" fails on "Drive". Word order is free, a
// query may run across a separator ("googledr"), and one with only punctuation matches everything.
test.each([
  ['Google Drive', 'goo dri', true],
  ['google-drive', 'googledr', true],
  ['Google Drive', 'drive', true],
  ['Google Drive', 'rive', false],
  ['Überweisung für Zürich', 'zür über', true],
  ['天気 予報', '予', true],
  ['anything', ' - ', true],
])('"%s" matches "%s": %s', (text, query, found) => {
  expect(matchesWordPrefixes(text, query)).toBe(found);
});

// Each word of "recr job hire" is found in a different place: the label, a keyword and a domain.
test('a plugin matches the translated label of its category', () => {
  const entry = aPlugin({ category: 'people', domains: ['hire.example'], keywords: ['Jobs'] });
  const found = (label: string, query: string) => matchesPluginQuery(entry, query, label);
  expect(found('Recruiting & HR', 'recr job hire')).toBe(true);
  expect(found('Personal', 'recr')).toBe(false);
  expect(found('Personal', 'perso')).toBe(true);
});

test('well-known plugins have a fixed category, others that of their registry', () => {
  const categoryOf = (name: string, category: string | null) => pluginCategory({ name, category });
  // The member list wins over the registry, so "finance" is ignored for gmail.
  expect(categoryOf('gmail', 'finance')).toBe('communication');
  expect(categoryOf('brew', 'development tools')).toBe('code');
  // `pluginCategory` looks up the registry's text unchanged, whereas `keywordCategory` trims and
  // lowercases first and returns the matching keyword, not its category.
  expect(categoryOf('brew', 'Developer Tools')).toBeNull();
  expect(keywordCategory(['beer', ' Developer-Tools '])).toBe('developer-tools');
  const members = Object.values(PLUGIN_CATEGORY_MEMBERS).flat();
  // Equal numbers prove that no plugin is listed twice. Adding or removing a member means changing
  // both.
  expect([members.length, new Set(members).size]).toEqual([114, 114]);
});

test('plugins with a logo and a description come first', () => {
  const [bare, named, both] = [
    aPlugin({ id: 'bare', displayName: 'A' }),
    aPlugin({ id: 'named', displayName: 'Z', logo: 'https://z.example/z.png' }),
    aPlugin({ id: 'both', displayName: 'B', logo: 'https://b.example/b.png', description: 'B' }),
  ];
  // "A" would be first by name, but the score for missing fields is compared before names.
  expect([bare, named, both].sort(comparePlugins)).toEqual([both, named, bare]);
});

test('a plugin belongs to the first app of its brand', () => {
  const catalog = [
    anApp({ name: '天気', slug: 'weather' }),
    anApp({ name: 'Google Drive' }),
    anApp({ name: 'GDrive', slug: 'google_drive' }),
  ];
  expect(managedAppFor(aPlugin({ displayName: 'Google Drive' }), catalog)).toBe(catalog[1]);
  // "drive" is no key of the index and counts as 3, the catalog's length, while "gdrive" gives 2.
  // The smaller place wins.
  expect(managedAppFor(aPlugin({ displayName: 'Drive', name: 'gdrive' }), catalog)).toBe(
    catalog[2],
  );
  // Names without Latin letters are not all equal.
  expect(managedAppFor(aPlugin({ displayName: '予報' }), catalog)).toBeUndefined();
});

test('plugins that extend an app are listed with it, if they have skills', () => {
  const app = anApp();
  const drive = { displayName: 'Gmail', name: 'gmail' };
  const bare = aPlugin({ ...drive, id: 'bare' });
  const first = aPlugin({ ...drive, id: 'first', skillCount: 2 });
  const second = aPlugin({ ...drive, id: 'second', skillCount: 9 });
  const pack = aPlugin({ id: 'pack', hasConnector: false, skillCount: 1 });
  const own = aPlugin();
  // `first` claims the app although `second` has more skills, because entry order decides. `bare`
  // adds no skills to the app, and `pack` has neither an app nor a connector, so both are left
  // out.
  expect(browsablePlugins([bare, first, second, pack, own], [app])).toEqual({
    plugins: [own],
    pluginForApp: new Map([['composio:gmail', first]]),
  });
});

test('plugins are filtered by category, or by having none', () => {
  const [code, other] = [aPlugin({ category: 'code' }), aPlugin({ name: 'tea', category: null })];
  const chosen = (category?: string, query = '') =>
    filterPlugins([code, other], query, category, () => 'Developer');
  expect(chosen()).toEqual([code, other]);
  expect(chosen('code')).toEqual([code]);
  expect(chosen(OTHER_PLUGINS)).toEqual([other]);
  // The label is passed only for entries with a category, so "Developer" can't make the tea plugin
  // match.
  expect(chosen(undefined, 'devel')).toEqual([code]);
});

// One unknown part invalidates the whole list, which then counts as having both parts. An empty
// list is valid and means none.
test.each([
  ['no parts, from an older version', undefined, true, 1],
  ['an unknown part', ['connector', 'themes'], true, 1],
  ['an empty list of parts', [], false, 0],
  ['only skills', ['skills'], false, 1],
])('an install with %s', (_, parts, connector, skills) => {
  const preview = aPluginPreview({ skills: [{ name: 'roast', description: '' }] });
  // Another field may have a new format.
  const install = anInstall({ config: { ...preview, parts, mcpServers: {} } });
  expect([hasPluginConnector(install), pluginSkillCount(install)]).toEqual([connector, skills]);
});

// Only the origin is kept. GitHub's own host gives no icon, but a host that merely ends in the
// same letters does.
test.each([
  [['https://brew.example/app'], null, 'https://brew.example'],
  [[], 'https://brew.example/about', 'https://brew.example'],
  [[], 'https://www.github.com/brew/brew', null],
  [[], 'https://notgithub.com/', 'https://notgithub.com'],
  [[], 'brew', null],
])('the icon of a plugin with the domains %j and homepage %s is that of %s', (...row) => {
  const [domains, homepage, site] = row;
  expect(pluginSite({ domains, homepage })).toBe(site);
});

test('the URL of a repository contains its name, and leads to its files', () => {
  expect(gitImportParams(' https://github.com/ada/brew/ ')).toEqual({
    source: 'https://github.com/ada/brew',
    installedSource: 'https://github.com/ada/brew',
    name: 'brew',
  });
  const source = 'https://github.com/ada/brew';
  expect(sourceHref(`${source}#plugins/tea`)).toBe(`${source}/tree/HEAD/plugins/tea`);
  // The text after "#" is a folder, shown at the given revision or at HEAD. Without a folder, the
  // revision is ignored.
  expect(sourceHref(`${source}#plugins/tea`, 'abc')).toBe(`${source}/tree/abc/plugins/tea`);
  expect(sourceHref(source, 'abc')).toBe(source);
});
