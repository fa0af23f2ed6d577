/*
 * Tests switching between organizations, the menu built from them and the retry rule of their
 * query. Navigation is mocked, so going home shows up only as a call of `replaceAllScreens`, while
 * the space selection and the query cache are the app's own. The switch epoch is compared with its
 * value at the start of each test, not with a fixed number.
 */
import type { LocalServer } from '../../../localServer/src';
import { queryClient, rpcQuery } from '../server/queryCache';
import { signedInServer } from '../server/testing/realServer';
import { clearSessionToken } from '../session/sessionToken';
import { loadOrganizationSpaces, selectedSpaceId, selectSpace } from '../session/spaceSelection';
import { replaceAllScreens } from '../signIn/signInRoutes';
import {
  enterNewOrganization,
  leaveDeletedOrganization,
  selectSpaceAcrossOrganizations,
  switchOrganization,
} from './organizationSwitching';
import {
  activeOrganization,
  organizationForAction,
  organizationSwitchActions,
  organizationSwitchEpoch,
  organizationsQuery,
} from './organizations';

jest.mock('../signIn/signInRoutes', () => ({ replaceAllScreens: jest.fn() }));

/**
 * The tuple type requires at least one space, because the first one becomes the default.
 */
const organization = (id: string, ...spaceIds: [string, ...string[]]) => ({
  id,
  name: id,
  defaultSpaceId: spaceIds[0],
  spaceIds,
  canManage: true,
});
const [home, work] = [organization('home', 'h1', 'h2'), organization('work', 'w1', 'w2')];
/**
 * The active organization deliberately differs from that of the selected space 'h2', which shows
 * which of the two wins.
 */
const list = { activeOrganizationId: 'work', organizations: [home, work] };

let server: LocalServer;
let epoch: number;
beforeEach(async () => {
  server = await signedInServer();
  await selectSpace('h2');
  // Comes after `selectSpace`, so that calls made during setup don't count.
  jest.clearAllMocks();
  epoch = organizationSwitchEpoch();
});
afterEach(() => {
  queryClient.clear();
  return server.stop();
});

/**
 * `failNext` replaces the next answer whatever its status, so a 200 can supply a list that the
 * server doesn't hold.
 */
const respondWith = (path: string, json: object) =>
  server.failNext(path, { status: 200, body: JSON.stringify({ json }) });

test('runs changes in order, and restores the last space of each organization', async () => {
  const inHome = rpcQuery('spaces/list').queryKey;
  queryClient.setQueryData(inHome, []);
  // Both calls are queued before either has run. The second must read the selected space at its
  // turn: it finds 'w1' and returns to 'h2', which the first switch remembered. Read at the time
  // of the call, 'h2' would already be in `home` and nothing would happen.
  const there = switchOrganization(work, list);
  const back = switchOrganization(home, list);
  expect(await there).toBe(true);
  expect(selectedSpaceId()).toBe('w1');
  expect(queryClient.getQueryData(inHome)).toBeUndefined();
  expect(await back).toBe(true);
  expect(selectedSpaceId()).toBe('h2');
  expect(await loadOrganizationSpaces()).toEqual({ home: 'h2', work: 'w1' });
  expect(organizationSwitchEpoch()).toBe(epoch + 2);
  expect(replaceAllScreens).toHaveBeenCalledTimes(2);

  // Switching to the current organization succeeds without counting as a switch.
  expect(await switchOrganization(home, list)).toBe(true);
  expect(organizationSwitchEpoch()).toBe(epoch + 2);
});

test('selects a space of any organization without navigating', async () => {
  respondWith('organizations/list', list);
  // 'h1' is in the same organization as 'h2', so the epoch stays. 'w2' isn't, so the epoch rises
  // by one and 'h1' is remembered for `home`.
  expect(await selectSpaceAcrossOrganizations('h1')).toBe(true);
  expect(organizationSwitchEpoch()).toBe(epoch);
  expect(await selectSpaceAcrossOrganizations('w2')).toBe(true);
  expect(organizationSwitchEpoch()).toBe(epoch + 1);
  expect(await loadOrganizationSpaces()).toEqual({ home: 'h1' });
  expect(replaceAllScreens).not.toHaveBeenCalled();

  // A link may contain any space id.
  respondWith('organizations/list', list);
  expect(await selectSpaceAcrossOrganizations('nowhere')).toBe(false);
  expect(selectedSpaceId()).toBe('w2');
});

test('stops when the session changes', async () => {
  // Both calls capture the session immediately, before the token is cleared. Their queued work
  // then sees another session and stops before selecting a space.
  const changes = [enterNewOrganization('w2'), switchOrganization(work, list)];
  await clearSessionToken();
  expect(await Promise.all(changes)).toEqual([false, false]);
  expect(selectedSpaceId()).toBe('h2');
  expect(replaceAllScreens).not.toHaveBeenCalled();
});

test('after deleting an organization, opens the space that the server selected', async () => {
  await leaveDeletedOrganization(home, 'w1');
  expect(selectedSpaceId()).toBe('w1');
  // Nothing is remembered for a deleted organization, unlike in a normal switch.
  expect(await loadOrganizationSpaces()).toEqual({});
  expect(replaceAllScreens).toHaveBeenCalledWith('/');
});

test('selects the menu item of the current organization', async () => {
  const states = () => organizationSwitchActions(list).map(({ state }) => state);
  expect(states()).toEqual(['on', 'off']);
  // No organization contains 'elsewhere', so the server's active one, `work`, is marked instead.
  await selectSpace('elsewhere');
  expect(states()).toEqual(['off', 'on']);
  expect(activeOrganization(list)).toBe(work);
  expect(organizationSwitchActions({ ...list, organizations: [home] })).toEqual([]);
  expect(organizationForAction(list, organizationSwitchActions(list)[0]!.id!)).toBe(home);
  // An action's id isn't the bare organization id, so 'home' matches no action.
  expect(organizationForAction(list, 'home')).toBeUndefined();
});

// Columns: earlier failures, error, expected decision. Failures 0 and 1 allow another attempt and
// 2 doesn't, while a 403 isn't retried even the first time.
test.each([
  [0, {}, true],
  [1, { status: 503 }, true],
  [2, {}, false],
  [0, { status: 403 }, false],
])('after %s failures, retries %j: %s', (failures, error, retries) => {
  expect(organizationsQuery().retry(failures, error)).toBe(retries);
});
