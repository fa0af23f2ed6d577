/*
 * Checks that the selected space, its stored record and the notification connection stay in
 * agreement when calls overlap, storage fails or records are damaged. The tests start apps through
 * `anApp` on an in-memory disk, then compare the selection with what is left there. Faults are
 * simulated by replacing methods of that map after the start.
 */
import { startApp } from './testing/appStarts';

const SPACE = 'wemblet.space_id';

async function anApp(records: Record<string, string> = {}) {
  const disk = new Map(Object.entries({ 'wemblet.session_token': 'token', ...records }));
  // The mocked store calls the methods of this very map, so replacing one later affects the
  // running app.
  const app = startApp(disk);
  const connections: string[] = [];
  app.connectSession({
    moveUnsentToDrafts() {},
    clearUnsentSends() {},
    stopLiveNotifications: async () => {},
    resumeLiveNotifications: async (_server, token, spaceId) =>
      void connections.push(`${token} ${spaceId}`),
  });
  await app.loadApiBase();
  return { app, disk, connections };
}

test('selects and stores the last of several overlapping choices', async () => {
  const { app, disk, connections } = await anApp();
  // All three ids are set before the first write ends, so 'a' and 'b' find a newer change and
  // return false. 'd' below succeeds without being selected, which leaves the sequence at 3.
  const chosen = Promise.all(['a', 'b', 'c'].map((id) => app.selectSpace(id)));
  expect(await chosen).toEqual([false, false, true]);
  expect(await app.selectInitialSpace('d')).toBe(true);
  expect([app.selectedSpaceId(), disk.get(SPACE), app.spaceSelectionSeq()]).toEqual(['c', 'c', 3]);
  // `selectSpace` doesn't wait for the connection, so give it a turn of the event loop.
  await new Promise(setImmediate);
  expect(connections).toEqual(['token c']);
});

test('keeps the notification connection if the session can’t be read', async () => {
  const { app, disk, connections } = await anApp();
  disk.get = () => {
    throw new Error('locked');
  };
  await app.resumeNotifications();
  expect(connections).toEqual([]);
});

test('restores the last stored space if the device refuses a new one', async () => {
  const { app, disk } = await anApp({ [SPACE]: 'a' });
  disk.delete = () => {
    throw new Error('locked');
  };
  // In the first round the new id reaches the space record, but the rollback record can't be
  // removed, so storing fails and 'a' must be written back.
  for (const refused of ['wemblet.space_rollback', '']) {
    disk.set = (record, value) => {
      if (record.startsWith(refused)) throw new Error('full');
      return Map.prototype.set.call(disk, record, value);
    };
    expect(await Promise.all([app.selectSpace('b'), app.selectSpace('c')])).toEqual([false, false]);
    expect([app.selectedSpaceId(), disk.get(SPACE)]).toEqual(['a', 'a']);
  }
  // `disk.set` stays overridden. The fallback can succeed with 'b' only in memory, as long as the
  // record of 'a' is gone.
  disk.delete = Map.prototype.delete;
  // After a deletion, the next start must not select the deleted space.
  expect(await app.adoptDeletedSpaceFallback('b')).toBe(true);
  expect([app.selectedSpaceId(), disk.has(SPACE)]).toEqual(['b', false]);
});

test('rejects space ids that no request header can contain', async () => {
  const { app, disk } = await anApp({ [SPACE]: 'a' });
  for (const spaceId of ['', 'b\n', 'é', 'b'.repeat(201)])
    expect(await app.selectSpace(spaceId)).toBe(false);
  expect([app.selectedSpaceId(), disk.get(SPACE)]).toEqual(['a', 'a']);
});

test('a suspended space is not used until it is resumed, dropped or replaced', async () => {
  const { app, disk } = await anApp({ [SPACE]: 'a' });
  app.suspendSelectedSpace();
  expect([app.selectedSpaceId(), disk.get(SPACE)]).toEqual([null, 'a']);
  app.resumeSuspendedSpace();
  expect(app.selectedSpaceId()).toBe('a');

  app.suspendSelectedSpace();
  // Selecting 'b' lifts the suspension at once, so the next two calls do nothing. Had one changed
  // the selection, `choosing` would resolve to false.
  const choosing = app.selectSpace('b');
  app.resumeSuspendedSpace();
  await app.forgetSuspendedSpace();
  expect(await choosing).toBe(true);
  expect([app.selectedSpaceId(), disk.get(SPACE)]).toEqual(['b', 'b']);

  app.suspendSelectedSpace();
  await app.forgetSuspendedSpace();
  expect([app.selectedSpaceId(), disk.has(SPACE)]).toEqual([null, false]);
});

test('a rollback is only valid for its own server', async () => {
  const rollback = (apiBase: string) => JSON.stringify({ apiBase, spaceId: 'b' });
  // A list and broken JSON both parse to an empty object, so they are discarded like another
  // server's rollback.
  for (const [record, spaceId] of [
    [rollback('https://wemblix.example'), 'b'],
    [rollback('https://other.example'), 'a'],
    ['["b"]', 'a'],
    ['{', 'a'],
  ] as const) {
    const { app, disk } = await anApp({ [SPACE]: 'a', 'wemblet.space_rollback': record });
    expect([app.selectedSpaceId(), disk.get(SPACE)]).toEqual([spaceId, spaceId]);
    expect(disk.has('wemblet.space_rollback')).toBe(false);
  }
});

test('remembers the last space of each organization', async () => {
  const { app } = await anApp({ 'wemblet.org_spaces': '{"o1":"a","o2":7}' });
  // Each call rewrites the whole record; without the queue, one could overwrite the other's entry.
  await Promise.all([
    app.rememberOrganizationSpace('o3', 'c'),
    app.rememberOrganizationSpace('o4', 'd'),
  ]);
  expect(await app.loadOrganizationSpaces()).toEqual({ o1: 'a', o3: 'c', o4: 'd' });

  const damaged = await anApp({ 'wemblet.org_spaces': '["a"]' });
  expect(await damaged.app.loadOrganizationSpaces()).toEqual({});
  expect(await damaged.app.clearSpace()).toBe(true);
  expect(damaged.disk.has('wemblet.org_spaces')).toBe(false);
});
