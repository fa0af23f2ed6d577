/*
 * Takes the session through sign-ins, rotations and sign-outs over a `Map` used as the key store,
 * and checks the token, the generations, the cleared caches and the stored records. Some tests
 * replace the map's methods, so that a read or write fails or a change begins in the middle of a
 * read. The generation starts at 0, and each accepted change here adds one; the expected
 * generations passed to the functions follow from that count.
 */
import { type App, startApp } from './testing/appStarts';

const TOKEN = 'wemblet.session_token';
const SCOPE = 'wemblet.integrations-scope';
const FILES = 'wemblet.artifact-cache-session';

// Warnings about caches that could not be cleared.
beforeEach(() => void jest.spyOn(console, 'warn').mockReturnValue());

/** Starts an app that records the hooks called when the session changes. */
async function anApp(records: Record<string, string> = {}) {
  const disk = new Map(Object.entries(records));
  const app = startApp(disk);
  const calls: string[] = [];
  app.connectSession({
    moveUnsentToDrafts() {},
    clearUnsentSends: () => void calls.push('unsent'),
    stopLiveNotifications: async () => void calls.push('notifications'),
    resumeLiveNotifications: async () => {},
  });
  // This cache is registered first and throws, so the entries after it in `calls` prove that one
  // failure doesn't skip the others.
  app.registerSessionDiskCache(() => {
    calls.push('chats');
    throw new Error('in use');
  });
  app.registerSessionDiskCache(() => void calls.push('queries'));
  app.registerUserCache(() => void calls.push('typed'));
  // Until the server is known, the token reads as signed out, and a sign-in would first switch to
  // the default server.
  await app.loadApiBase();
  return { app, calls, disk };
}

const aScope = { apiBase: 'https://a.example', userId: 'u1', spaceId: 's1', selectionId: null };

/**
 * The order is part of the expectation: unsent messages go first, then the caches in registration
 * order, and notifications last. A rotation keeps what belongs to the user, so it skips `unsent`
 * and `typed`.
 */
const changes: [string, (app: App) => Promise<unknown>, string[]][] = [
  ['sign-in', (app) => app.saveSessionToken('new'), ['unsent', 'chats', 'queries', 'typed']],
  ['rotation', (app) => app.rotateSessionTokenIfCurrent(0, 'old', 'new'), ['chats', 'queries']],
  [
    'sign-out',
    (app) => app.clearSessionToken(),
    ['unsent', 'chats', 'queries', 'typed', 'notifications'],
  ],
];

test.each(changes)('a %s clears the data of the old session', async (name, act, expected) => {
  const { app, calls, disk } = await anApp({ [TOKEN]: 'old' });
  const files = await app.artifactCacheSession('old');
  await app.saveVerifiedIntegrationsScope(0, aScope);
  expect(await app.loadVerifiedIntegrationsScope()).toEqual(aScope);

  const rotated = jest.fn();
  app.subscribeSessionRotation(rotated);
  const generations: number[][] = [];
  app.subscribeSessionGeneration(() => {
    generations.push([app.currentSessionGeneration(), app.currentReadySessionGeneration()]);
  });
  // Not awaited, so that the next read happens during the change. A rotation makes the read wait
  // for the new token, while a sign-in or sign-out reads as signed out at once.
  const done = act(app);
  const isRotation = name === 'rotation';
  expect(await app.loadSessionToken()).toBe(isRotation ? 'new' : '');
  await done;
  // Listeners run twice: at the start, when the ready generation is still 0, and on completion,
  // when both are 1.
  expect(generations).toEqual([
    [1, 0],
    [1, 1],
  ]);
  expect(calls).toEqual(expected);
  expect(disk.has(SCOPE)).toBe(false);

  expect(app.currentUserGeneration()).toBe(isRotation ? 0 : 1);
  expect(rotated).toHaveBeenCalledTimes(isRotation ? 1 : 0);
  expect((await app.artifactCacheSession('new')) === files).toBe(isRotation);
  if (isRotation) await expect(app.artifactCacheSession('old')).rejects.toThrow('session changed');
});

test('reads the token once, and ignores it after a sign-in that starts meanwhile', async () => {
  const { app, disk } = await anApp({ [TOKEN]: 'old' });
  let reads = 0;
  let done: Promise<unknown> | undefined;
  disk.get = (record) => {
    const value = Map.prototype.get.call(disk, record);
    if (record !== TOKEN) return value;
    reads += 1;
    // The sign-in starts after the old value has been read but before it is returned. It raises
    // the generation synchronously, so the old value must be discarded. `??=` prevents a further
    // read from starting a second sign-in.
    done ??= app.saveSessionToken('new');
    return value;
  };
  expect(await app.loadSessionToken()).toBe('');
  await done;
  expect([await app.loadSessionToken(), await app.loadSessionToken()]).toEqual(['new', 'new']);
  expect(reads).toBe(1);
});

test('a key store that fails for a moment doesn’t sign the user out', async () => {
  const files = JSON.stringify({ token: 'mine', namespace: 'a-b' });
  const { app, disk } = await anApp({ [TOKEN]: 'mine', [FILES]: files });
  // Each record fails twice and is readable from the third attempt. `snapshotSessionToken` and
  // `recoverRotatedToken` don't repeat a failed read themselves, so the single load below relies
  // on `readStored` to do it.
  const failures = new Map([TOKEN, FILES].map((record) => [record, 2]));
  disk.get = (record) => {
    const left = failures.get(record);
    if (!left) return Map.prototype.get.call(disk, record);
    failures.set(record, left - 1);
    throw new Error('Invalid key blob');
  };
  expect(await app.loadSessionToken()).toBe('mine');
  expect(await app.artifactCacheSession('mine')).toBe('a-b');
});

test('the user can sign in again after the device has lost its key', async () => {
  // Values that were encrypted with the old key read as missing, but their records are still there.
  const disk = new Map([TOKEN, FILES, SCOPE, 'wemblet.api_base'].map((record) => [record, 'old']));
  disk.get = (record) => {
    const value = Map.prototype.get.call(disk, record);
    return value === 'old' ? undefined : value;
  };
  const app = startApp(disk);
  await app.loadApiBase();
  expect(await app.loadSessionToken()).toBe('');
  await app.saveSessionToken('new');
  const files = await app.artifactCacheSession('new');

  // A second app over the same map shows that the new token and namespace were really stored, not
  // just kept in memory.
  const next = startApp(disk);
  await next.loadApiBase();
  expect(await next.loadSessionToken()).toBe('new');
  expect(await next.artifactCacheSession('new')).toBe(files);
});

test('the last of several overlapping changes takes effect', async () => {
  const { app, disk } = await anApp();
  // All three calls raise the generation before any of them writes, so it is already 3 when the
  // queue runs. The writes keep their order, and the first two completions are ignored because
  // their generations, 1 and 2, are no longer current.
  await Promise.all([
    app.saveSessionToken('1'),
    app.clearSessionToken(),
    app.saveSessionToken('2'),
  ]);
  expect(await app.loadSessionToken()).toBe('2');
  expect(disk.get(TOKEN)).toBe('2');
  expect(app.currentReadySessionGeneration()).toBe(3);
  const rotation = app.rotateSessionTokenIfCurrent(3, '2', '3').catch(() => {});
  // This read waits for the rotation in generation 4. The sign-out starts generation 5 and
  // replaces the rotation, which must release the waiting read instead of leaving it pending.
  const token = app.loadSessionToken();
  await app.clearSessionToken();
  await rotation;
  expect([await token, await app.loadSessionToken()]).toEqual(['', '']);
  // Stale sign-ins are rejected and clear nothing.
  expect(await app.replaceSessionTokenIfCurrent(2, '3')).toBe(false);
  expect(await app.rotateSessionTokenIfCurrent(2, '1', '3')).toBe(false);
  expect(app.currentSessionGeneration()).toBe(5);
});

test('uses a token that can’t be stored for this run, and stores it on the next attempt', async () => {
  const { app, disk } = await anApp({ [TOKEN]: 'old' });
  // Makes writes to one record fail while the others still succeed. Another call replaces the
  // previous choice.
  const refuse = (name: string) => {
    disk.set = (record, value) => {
      if (record === name) throw new Error('full');
      return Map.prototype.set.call(disk, record, value);
    };
  };
  refuse(TOKEN);
  await expect(app.rotateSessionTokenIfCurrent(0, 'old', 'new')).rejects.toThrow('full');
  expect(await app.loadSessionToken()).toBe('new');
  // A failed retry must keep the unstored rotation, or the next attempt would have nothing to
  // store.
  await expect(app.saveRotatedSessionToken()).rejects.toThrow('full');
  refuse('');
  expect(await app.saveRotatedSessionToken()).toBe(true);
  expect(await app.saveRotatedSessionToken()).toBe(false);
  expect([await app.loadSessionToken(), disk.get(TOKEN)]).toEqual(['new', 'new']);

  refuse(TOKEN);
  // The two kinds of sign-in differ on failure: `replaceSessionTokenIfCurrent` uses the token for
  // this run, while `saveSessionToken` leaves the app signed out.
  await expect(app.replaceSessionTokenIfCurrent(1, 'other')).rejects.toThrow('full');
  expect(await app.loadSessionToken()).toBe('other');
  await expect(app.saveSessionToken('another')).rejects.toThrow('full');
  expect(await app.loadSessionToken()).toBe('');
  // A failed change must complete too, since `sessionReady` waits until both generations are
  // equal.
  expect(app.currentReadySessionGeneration()).toBe(app.currentSessionGeneration());

  // Signed out for this run, although the token is still stored.
  disk.delete = () => {
    throw new Error('locked');
  };
  expect(await app.clearSessionToken()).toBe(false);
  expect([await app.loadSessionToken(), disk.get(TOKEN)]).toEqual(['', 'new']);

  // The next start completes an interrupted rotation even if the token still can’t be stored.
  const rotation = { token: 'newer', namespace: 'a-b', previous: 'new' };
  // `previous` matches the token still on disk, so the next start takes `newer` as its successor.
  // Writing it fails again, and it is used from memory while the disk keeps `new`.
  disk.set(FILES, JSON.stringify(rotation));
  const next = startApp(disk);
  await next.loadApiBase();
  expect([await next.loadSessionToken(), disk.get(TOKEN)]).toEqual(['newer', 'new']);
});

test('a stored scope is only valid for its own token, and only if it is complete', async () => {
  const stored = (scope: object) =>
    anApp({ [TOKEN]: 'mine', [SCOPE]: JSON.stringify({ ...aScope, token: 'mine', ...scope }) });
  const read = async (scope: object) => (await stored(scope)).app.loadVerifiedIntegrationsScope();
  expect(await read({ sessionGeneration: 4 })).toEqual(aScope);
  // `JSON.stringify` drops an undefined `selectionId`. A missing one makes the scope incomplete,
  // whereas null is valid and means that no space was selected.
  for (const damage of [{ token: 'yours' }, { selectionId: undefined }, { userId: '' }]) {
    expect(await read(damage)).toBeNull();
  }
  // A scope confirmed in an earlier session is not stored.
  const { app, disk } = await stored({});
  await app.saveSessionToken('yours');
  // The sign-in has moved the generation to 1, so a scope confirmed in generation 0 is dropped.
  await app.saveVerifiedIntegrationsScope(0, aScope);
  expect(disk.has(SCOPE)).toBe(false);
});

const cookie = (value: string) => ({
  'set-cookie': `theme=dark; Path=/, __Secure-better-auth.session_token=${value}; Path=/`,
});

// The `set-auth-token` header comes before the cookie, and the cookie before the body. The name
// must follow the start or a comma, so `not-better-auth` doesn't match and `d` is used. A cookie
// that can't be decoded gives no token, even though the body has one.
test.each([
  [{ 'set-auth-token': 'a%2Bb', ...cookie('c') }, {}, 'a+b'],
  [{ 'set-auth-token': '', ...cookie('c%3D') }, { token: 'd' }, 'c='],
  [{ 'set-cookie': 'not-better-auth.session_token=c' }, { token: 'd' }, 'd'],
  [cookie('%E0%A4%A'), { token: 'd' }, ''],
  [{}, { token: '', session: { token: 'e' } }, 'e'],
  [{}, { token: 1, session: null }, ''],
  [{}, ['token'], ''],
  [{}, null, ''],
])('the token in a reply with the headers %j and the body %j', (headers, body, token) => {
  const { tokenFromAuthResponse } = startApp(new Map());
  expect(tokenFromAuthResponse({ headers: new Headers(headers) }, body)).toBe(token);
});
