import { waitFor } from '@testing-library/react-native';
import { emptyToolSourceForm, type ToolSourceForm } from '@wemblix/client/integrations';
import { anApp, anAppAccount } from '@wemblix/client/testing';

import type { LocalServer } from '../../../localServer/src';
import { writeText } from '../platform/deviceFiles';
import { rpc } from '../server/procedureCall';
import { signedInServer } from '../server/testing/realServer';
import { type IntegrationsScope, integrationsCacheScope } from '../server/verifiedScope';
import { selectSpace } from '../session/spaceSelection';
import { createSkillSaver } from '../skills/skillSaver';
import { createAppActions } from './appActions';
import { readIntegrationsCache, writeIntegrationsCache } from './integrationsCache';
import { createIntegrationsState } from './integrationsState';
import { createPluginInstaller } from './pluginInstall';
import { createSourceActions, newSourceAttempt } from './sourceActions';

let server: LocalServer;
beforeEach(async () => {
  server = await signedInServer();
});
afterEach(() => server.stop());

const slugs = (state: ReturnType<typeof createIntegrationsState>) =>
  state.getSnapshot().catalog.map(({ slug }) => slug);

test('the apps of the last visit are there without a server, and never those of another space', async () => {
  const state = createIntegrationsState();
  const leave = state.enter();
  await waitFor(() => expect(slugs(state)).toContain('gmail'));
  leave();

  await server.leave();
  const later = createIntegrationsState();
  later.enter();
  await waitFor(() => expect(later.getSnapshot().error).toBe('Could not reach the server'));
  expect(slugs(later)).toContain('gmail');

  await selectSpace('space-studio');
  await later.retryRefresh();
  expect(later.getSnapshot()).toMatchObject({ loaded: false, catalog: [], connections: [] });
  await server.comeBack();
  await later.retryRefresh();
  expect(later.getSnapshot()).toMatchObject({ loaded: true, spaceId: 'space-studio' });
});

test('an answer from before a change does not take it back', async () => {
  const state = createIntegrationsState();
  state.enter();
  await waitFor(() => expect(state.getSnapshot().loaded).toBe(true));
  const release = server.holdAnswers('connections/list');
  const loading = state.retryRefresh();
  await waitFor(() =>
    expect(server.requests.filter(({ path }) => path === 'connections/list')).toHaveLength(2),
  );
  const [account] = state.getSnapshot().connections;
  state.updateAccount({ ...account!, displayName: 'Work' });
  release();
  await loading;
  expect(state.getSnapshot().connections[0]?.displayName).toBe('Work');
});

test('a label is saved though the screen has gone, and all accounts of an app are removed', async () => {
  const state = createIntegrationsState();
  const apps = createAppActions(state);
  const leave = state.enter();
  await waitFor(() => expect(state.getSnapshot().loaded).toBe(true));
  const { catalog, connections } = state.getSnapshot();
  const calendar = catalog.find(({ slug }) => slug === 'calendar')!;
  leave();
  await apps.renameAccount(connections[0]!, ' Work ');
  expect(server.world.connections.list()).toMatchObject([{ displayName: 'Work' }]);

  state.enter();
  expect(await apps.uninstall(calendar)).toBe(true);
  expect(server.world.connections.list()).toEqual([]);
});

const sourceForm = (own: Partial<ToolSourceForm>) => ({
  ...emptyToolSourceForm('mcp'),
  endpoint: 'https://tools.example/mcp',
  ...own,
});

test.each([
  ['capabilities/install', sourceForm({}), undefined],
  ['mcp/servers/create', sourceForm({ auth: 'oauth' }), undefined],
  ['mcp/servers/create', sourceForm({ name: 'Own' }), 'bot-otto'],
] as const)('%s makes one source, however often its answer is lost', async (path, form, botId) => {
  const state = createIntegrationsState();
  const sources = createSourceActions(state);
  state.enter();
  const attempt = newSourceAttempt();
  const count = () => server.world.plugins.installs.size + server.world.botContext.servers.length;
  const before = count();
  // Neither the answer nor the list comes: only the next try can tell.
  const list = path === 'capabilities/install' ? 'capabilities/list' : 'mcp/servers/list';
  await waitFor(() => expect(state.getSnapshot().marketplace).toBe('ready'));
  await rpc(list);
  server.failNext(path, 'cutAfter');
  const release = server.hold(path);
  const adding = sources.addSource(form, attempt, botId);
  await waitFor(() => expect(server.requests.at(-1)?.path).toBe(path));
  server.failNext(list, { status: 500 });
  release();
  expect(await adding).toBe(false);
  expect(await sources.addSource(form, attempt, botId)).toBe(true);
  expect(count()).toBe(before + 1);
});

test('a plugin is installed once, with the parts that were asked for last', async () => {
  const source = 'https://github.com/ada/garden';
  const install = createPluginInstaller(rpc, { source, installedSource: source });
  const preview = await rpc('capabilities/pluginPreview', { source });
  const parts = () => [...server.world.plugins.installs.values()].map(({ config }) => config.parts);
  server.failNext('capabilities/install', 'cutAfter');
  await install(preview, ['connector']);
  expect(parts()).toEqual([['connector']]);

  server.world.plugins.installs.clear();
  // The first list is answered, the one after the lost answer is not.
  server.failNext('capabilities/install', 'cutAfter');
  const release = server.hold('capabilities/install');
  const lost = install(preview, ['connector']);
  await waitFor(() => expect(server.requests.at(-1)?.path).toBe('capabilities/install'));
  server.failNext('capabilities/list', { status: 500 });
  release();
  await expect(lost).rejects.toThrow();
  await install(preview, ['skills']);
  expect(parts()).toEqual([['skills']]);
});

test('a skill is made once, and ends as it was written last', async () => {
  const save = createSkillSaver(rpc);
  const text = (steps: string) => `---\nname: rota\ndescription: Plans\n---\n${steps}`;
  await expect(save('Plans')).rejects.toThrow('SKILL.md needs a name');
  server.failNext('agentSkills/create', 'cutAfter');
  await save(text('Ask.'));
  expect((await save(text('Ask twice.'))).content).toBe(text('Ask twice.'));
  const own = server.world.skills.list().filter(({ name }) => name === 'rota');
  expect(own).toMatchObject([{ content: text('Ask twice.') }]);
});

test('a skill that a bot has written meanwhile is not taken for the lost one', async () => {
  const text = (name: string) => `---\nname: ${name}\ndescription: Plans\n---\nAsk.`;
  const save = createSkillSaver(rpc);
  server.failNext('agentSkills/create', 'cutBefore');
  await expect(save(text('rota'))).rejects.toThrow();
  await rpc('agentSkills/create', { content: text('of-a-bot') });
  await save(text('rota'));
  const names = server.world.skills.list().map(({ name }) => name);
  expect(names).toEqual(expect.arrayContaining(['of-a-bot', 'rota']));
});

test('only a whole cache of the same server, person and space is read', async () => {
  const scope = { ...(await integrationsCacheScope()), spaceId: 'a/b%' };
  const newer = anAppAccount({ status: 'paused' as 'pending' });
  const snapshot = { catalog: [anApp()], connections: [newer] };
  writeIntegrationsCache(scope, snapshot);
  expect(readIntegrationsCache(scope)).toEqual(snapshot);
  expect(readIntegrationsCache({ ...scope, userId: 'user-eve' })).toBeNull();

  const { apiBase, userId, spaceId } = scope satisfies IntegrationsScope;
  const key = JSON.stringify([apiBase, userId, spaceId]);
  const names = [apiBase, `user-${userId}`, spaceId].map(encodeURIComponent);
  for (const text of [
    '{"key":',
    JSON.stringify({ key, connections: [] }),
    JSON.stringify({ key, catalog: [{ ...anApp(), slug: 1 }], connections: [] }),
    JSON.stringify({ ...snapshot, key: JSON.stringify([apiBase, userId, 'other']) }),
  ]) {
    writeText(['cache', 'integrations-v1', names[0]!, names[1]!, `${names[2]}.json`], text);
    expect(readIntegrationsCache(scope)).toBeNull();
  }
});
