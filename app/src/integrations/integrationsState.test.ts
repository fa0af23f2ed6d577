/*
 * Tests the integrations store and the functions built on it against a local server, not mocked
 * requests; alerts are the exception and are mocked. Most tests create a store, call `enter()` and
 * wait for the snapshot to load, then hold, fail or cut server answers to force a certain order of
 * events. Results are checked in the store's snapshot, in the server's `world` and in the calls of
 * `showAlert`. A new server is started before each test and stopped after it.
 */
import { waitFor } from '@testing-library/react-native';
import { emptyToolSourceForm, type ToolSourceForm } from '@wemblix/client/integrations';
import { anApp, anAppAccount } from '@wemblix/client/testing';
import type { PluginPart } from '@wemblix/schema/integrations';

import type { LocalServer } from '../../../localServer/src';
import { showAlert } from '../platform/alerts';
import { writeText } from '../platform/deviceFiles';
import { rpc } from '../server/procedureCall';
import { signedInServer } from '../server/testing/realServer';
import { type IntegrationsScope, integrationsCacheScope } from '../server/verifiedScope';
import { selectSpace } from '../session/spaceSelection';
import { createAppActions } from './appActions';
import { readIntegrationsCache, writeIntegrationsCache } from './integrationsCache';
import { createIntegrationsState } from './integrationsState';
import { installPlugin } from './pluginInstall';
import { createSourceActions, newSourceAttempt } from './sourceActions';

jest.mock('../platform/alerts');

let server: LocalServer;
beforeEach(async () => {
  jest.clearAllMocks();
  server = await signedInServer();
});
afterEach(() => server.stop());

const slugs = (state: ReturnType<typeof createIntegrationsState>) =>
  state.getSnapshot().catalog.map(({ slug }) => slug);

test('shows cached apps while offline, but never those of another space', async () => {
  const state = createIntegrationsState();
  const leave = state.enter();
  await waitFor(() => expect(slugs(state)).toContain('gmail'));
  leave();

  // The second store starts with no data in memory, so while the server is away its catalog can
  // come only from the persisted cache.
  await server.leave();
  const later = createIntegrationsState();
  later.enter();
  await waitFor(() => expect(later.getSnapshot().error).toBe('Could not reach the server'));
  expect(slugs(later)).toContain('gmail');

  // Selecting another space makes the store's scope stale. The refresh resets the data before it
  // requests anything, so the old catalog disappears even though the server can't be reached.
  await selectSpace('space-studio');
  await later.retryRefresh();
  expect(later.getSnapshot()).toMatchObject({ loaded: false, catalog: [], connections: [] });
  await server.comeBack();
  await later.retryRefresh();
  expect(later.getSnapshot()).toMatchObject({ loaded: true, spaceId: 'space-studio' });
});

test('a stale response does not revert a change', async () => {
  const state = createIntegrationsState();
  state.enter();
  await waitFor(() => expect(state.getSnapshot().loaded).toBe(true));
  const release = server.holdAnswers('connections/list');
  const loading = state.retryRefresh();
  // The first list request came from `enter()`, the second from the refresh above. The change
  // below has to happen while that second answer is pending.
  await waitFor(() =>
    expect(server.requests.filter(({ path }) => path === 'connections/list')).toHaveLength(2),
  );
  const [account] = state.getSnapshot().connections;
  // `updateAccount` begins a new load turn. The held answer then belongs to an older turn and is
  // dropped, which is what keeps "Work".
  state.updateAccount({ ...account!, displayName: 'Work' });
  release();
  await loading;
  expect(state.getSnapshot().connections[0]?.displayName).toBe('Work');
});

test('saves a label after the screen was closed', async () => {
  const state = createIntegrationsState();
  const apps = createAppActions(state);
  const leave = state.enter();
  await waitFor(() => expect(state.getSnapshot().loaded).toBe(true));
  const { connections } = state.getSnapshot();
  leave();
  await apps.renameAccount(connections[0]!, ' Work ');
  expect(showAlert).not.toHaveBeenCalled();
  // An unknown id makes the request fail. The screen was left, so `act` reports this in an alert
  // instead of an error field.
  await apps.renameAccount({ ...connections[0]!, id: 'gone' }, 'Home');
  expect(showAlert).toHaveBeenCalledWith('Could not rename connection', expect.any(String));
  expect(server.world.connections.list()).toMatchObject([{ displayName: 'Work' }]);
});

test.each([
  ['', [], []],
  [', or reports that one of them remains', [{ status: 500 }], [{ displayName: 'Private' }]],
] as const)('disconnects all accounts of an app after the screen was closed%s', async (...row) => {
  // The first item of a row only completes the test title.
  const [, faults, remaining] = row;
  const { world, address } = server;
  const account = { connectorId: 'composio', provider: 'calendar', displayName: 'Private' };
  // This is the second account of the calendar app, so one is still left when the first has been
  // revoked.
  world.connections.begin(account, address);
  const state = createIntegrationsState();
  const leave = state.enter();
  await waitFor(() => expect(state.getSnapshot().loaded).toBe(true));
  const calendar = state.getSnapshot().catalog.find(({ slug }) => slug === 'calendar')!;
  // The server revokes the first account but its answer is held, so the screen can be left in the
  // middle of the action: two accounts, then one, then `remaining`.
  const answer = server.holdAnswers('connections/revoke');
  const uninstalling = createAppActions(state).uninstall(calendar);
  await waitFor(() => expect(world.connections.list()).toHaveLength(1));
  leave();
  // Without faults this queues nothing. In the other row it queues two answers with status 500, so
  // one repeat of the request would fail as well.
  server.failNext('connections/revoke', ...faults, ...faults);
  answer();
  await uninstalling;
  expect(world.connections.list()).toMatchObject(remaining);
  expect(showAlert).toHaveBeenCalledTimes(remaining.length);
  // After returning to the screen
  state.enter();
  await waitFor(() => expect(state.getSnapshot().connections).toHaveLength(remaining.length));
});

const sourceForm = (own: Partial<ToolSourceForm>) => ({
  ...emptyToolSourceForm('mcp'),
  endpoint: 'https://tools.example/mcp',
  ...own,
});

// Rows hold the path expected to create the source, the form, the bot and the number of sources
// that exist after both attempts. A bearer key yields 2, because the first source can't be
// recognized as the same one.
test.each([
  ['capabilities/install', sourceForm({}), undefined, 1],
  // Whether the existing source has the same key is unknown.
  ['capabilities/install', sourceForm({ auth: 'bearer', credential: 'key' }), undefined, 2],
  ['mcp/servers/create', sourceForm({ auth: 'oauth' }), undefined, 1],
  ['mcp/servers/create', sourceForm({ name: 'Own' }), 'bot-otto', 1],
] as const)('retries %s after a lost response: %#', async (path, form, botId, made) => {
  const state = createIntegrationsState();
  const sources = createSourceActions(state);
  state.enter();
  const attempt = newSourceAttempt();
  const onAdded = jest.fn();
  // Depending on the path, a source is stored as an installation or as a server, so both are
  // counted.
  const count = () => server.world.plugins.installs.size + server.world.botContext.servers.length;
  const before = count();
  // If the check fails too, only the next attempt can find the source.
  const list = path === 'capabilities/install' ? 'capabilities/list' : 'mcp/servers/list';
  await waitFor(() => expect(state.getSnapshot().marketplace).toBe('ready'));
  // `enter()` requests these lists too. This comes before the list failure is queued, which such a
  // request could otherwise use up.
  await rpc(list);
  server.failNext(path, 'cutAfter');
  // Holding the request allows the list failure to be queued after the creation was sent, so that
  // it hits the check that follows.
  const release = server.hold(path);
  const adding = sources.addSource(form, attempt, onAdded, botId);
  await waitFor(() => expect(server.requests.at(-1)?.path).toBe(path));
  server.failNext(list, { status: 500 });
  release();
  expect(await adding).toBe(false);
  // The same `attempt` is passed again, which lets the second call find what the first one
  // created.
  expect(await sources.addSource(form, attempt, onAdded, botId)).toBe(true);
  expect(count()).toBe(before + made);
  expect(onAdded).toHaveBeenCalledTimes(1);
});

test('installs a plugin only once, and keeps an existing installation', async () => {
  const source = 'https://github.com/ada/garden';
  const preview = await rpc('capabilities/pluginPreview', { source });
  const install = (part: PluginPart) =>
    installPlugin(rpc, { source, installedSource: source, name: 'Garden' }, preview, [part]);
  const parts = () => [...server.world.plugins.installs.values()].map(({ config }) => config.parts);
  // The first installation takes place but its response is lost, so `installPlugin` has to find it
  // in the list. The second call finds it too and returns before sending "skills".
  server.failNext('capabilities/install', 'cutAfter');
  await install('connector');
  await install('skills');
  expect(parts()).toEqual([['connector']]);
});

test('reads only a valid cache of the same server, user and space', async () => {
  // Slash and percent sign must be encoded in the file name: "a/b%" becomes "a%2Fb%25".
  const scope = { ...(await integrationsCacheScope()), spaceId: 'a/b%' };
  // The cast allows a status that the type doesn't know. Such an account must not invalidate the
  // cache.
  const newer = anAppAccount({ status: 'paused' as 'pending' });
  const snapshot = { catalog: [anApp()], connections: [newer] };
  writeIntegrationsCache(scope, snapshot);
  expect(readIntegrationsCache(scope)).toEqual(snapshot);
  expect(readIntegrationsCache({ ...scope, userId: 'user-eve' })).toBeNull();

  const { apiBase, userId, spaceId } = scope satisfies IntegrationsScope;
  const key = JSON.stringify([apiBase, userId, spaceId]);
  // Repeats the file layout of the cache, and has to change with it. Otherwise the valid file
  // written above would still be read, and the test would fail.
  const names = [apiBase, `user-${userId}`, spaceId].map(encodeURIComponent);
  // In order: truncated JSON, a missing catalog, a slug of the wrong type, and valid data under
  // the key of another space.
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
