import { type App, startApp } from './testing/appStarts';

const TOKEN = 'wemblet.session_token';
const SCOPE = 'wemblet.integrations-scope';

// What says that a cache could not be emptied.
beforeEach(() => void jest.spyOn(console, 'warn').mockReturnValue());

/** An app whose rooms note what a change of the session asks of them. */
async function anApp(records: Record<string, string> = {}) {
  const disk = new Map(Object.entries(records));
  const app = startApp(disk);
  const asked: string[] = [];
  app.connectSession({
    moveUnsentToDrafts() {},
    clearUnsentSends: () => void asked.push('unsent'),
    stopLiveNotifications: async () => void asked.push('notifications'),
    resumeLiveNotifications: async () => {},
  });
  app.registerSessionDiskCache(() => {
    asked.push('chats');
    throw new Error('in use');
  });
  app.registerSessionDiskCache(() => void asked.push('queries'));
  await app.loadApiBase();
  return { app, asked, disk };
}

const aScope = { apiBase: 'https://a.example', userId: 'u1', spaceId: 's1', selectionId: null };

const changes: [string, (app: App) => Promise<unknown>, string[]][] = [
  ['sign-in', (app) => app.saveSessionToken('new'), ['unsent', 'chats', 'queries']],
  ['rotation', (app) => app.rotateSessionTokenIfCurrent(0, 'old', 'new'), ['chats', 'queries']],
  ['sign-out', (app) => app.clearSessionToken(), ['unsent', 'chats', 'queries', 'notifications']],
];

test.each(changes)('a %s empties what the old session left', async (name, act, emptied) => {
  const { app, asked, disk } = await anApp({ [TOKEN]: 'old' });
  const files = await app.artifactCacheSession('old');
  await app.saveVerifiedIntegrationsScope(0, aScope);
  expect(await app.loadVerifiedIntegrationsScope()).toEqual(aScope);

  const heard: number[][] = [];
  app.subscribeSessionGeneration(() => {
    heard.push([app.currentSessionGeneration(), app.currentReadySessionGeneration()]);
  });
  const done = act(app);
  expect(await app.loadSessionToken()).toBe('');
  await done;
  expect(heard).toEqual([
    [1, 0],
    [1, 1],
  ]);
  expect(asked).toEqual(emptied);
  expect(disk.has(SCOPE)).toBe(false);

  const isRotation = name === 'rotation';
  expect((await app.artifactCacheSession('new')) === files).toBe(isRotation);
  if (isRotation) await expect(app.artifactCacheSession('old')).rejects.toThrow('session changed');
});

test('the token is read once, and counts for nobody when it changes meanwhile', async () => {
  const { app, disk } = await anApp({ [TOKEN]: 'old' });
  let reads = 0;
  let done: Promise<unknown> | undefined;
  disk.get = (record) => {
    if (record === TOKEN) reads += 1;
    // The first look is for a rotation that was cut short.
    if (reads === 2) done ??= app.saveSessionToken('new');
    return Map.prototype.get.call(disk, record);
  };
  expect(await app.loadSessionToken()).toBe('');
  await done;
  expect([await app.loadSessionToken(), await app.loadSessionToken()]).toEqual(['new', 'new']);
  expect(reads).toBe(3);
});

test('the newest of overlapping changes decides', async () => {
  const { app, disk } = await anApp();
  await Promise.all([
    app.saveSessionToken('1'),
    app.clearSessionToken(),
    app.saveSessionToken('2'),
  ]);
  expect(await app.loadSessionToken()).toBe('2');
  expect(disk.get(TOKEN)).toBe('2');
  expect(app.currentReadySessionGeneration()).toBe(3);
  // Sign-ins that began before it come too late, and empty nothing.
  expect(await app.replaceSessionTokenIfCurrent(2, '3')).toBe(false);
  expect(await app.rotateSessionTokenIfCurrent(2, '1', '3')).toBe(false);
  expect(app.currentSessionGeneration()).toBe(3);
});

test('a token that the device refuses is good for this run, and stored by the next try', async () => {
  const { app, disk } = await anApp({ [TOKEN]: 'old' });
  const refuse = (name: string) => {
    disk.set = (record, value) => {
      if (record === name) throw new Error('full');
      return Map.prototype.set.call(disk, record, value);
    };
  };
  refuse(TOKEN);
  await expect(app.rotateSessionTokenIfCurrent(0, 'old', 'new')).rejects.toThrow('full');
  expect(await app.loadSessionToken()).toBe('new');
  await expect(app.saveRotatedSessionToken()).rejects.toThrow('full');
  refuse('');
  expect(await app.saveRotatedSessionToken()).toBe(true);
  expect(await app.saveRotatedSessionToken()).toBe(false);
  expect([await app.loadSessionToken(), disk.get(TOKEN)]).toEqual(['new', 'new']);

  refuse(TOKEN);
  await expect(app.replaceSessionTokenIfCurrent(1, 'other')).rejects.toThrow('full');
  expect(await app.loadSessionToken()).toBe('other');
  await expect(app.saveSessionToken('another')).rejects.toThrow('full');
  expect(await app.loadSessionToken()).toBe('');

  // Signed out for this run, though the device still holds a token.
  disk.delete = () => {
    throw new Error('locked');
  };
  expect(await app.clearSessionToken()).toBe(false);
  expect([await app.loadSessionToken(), disk.get(TOKEN)]).toEqual(['', 'new']);
});

test('a stored scope counts for the token that it was confirmed with, and only whole', async () => {
  const stored = (scope: object) =>
    anApp({ [TOKEN]: 'mine', [SCOPE]: JSON.stringify({ ...aScope, token: 'mine', ...scope }) });
  const read = async (scope: object) => (await stored(scope)).app.loadVerifiedIntegrationsScope();
  expect(await read({ sessionGeneration: 4 })).toEqual(aScope);
  for (const damage of [{ token: 'yours' }, { selectionId: undefined }, { userId: '' }]) {
    expect(await read(damage)).toBeNull();
  }
  // One that was confirmed before the session changed is not kept.
  const { app, disk } = await stored({});
  await app.saveSessionToken('yours');
  await app.saveVerifiedIntegrationsScope(0, aScope);
  expect(disk.has(SCOPE)).toBe(false);
});

const cookie = (value: string) => ({
  'set-cookie': `theme=dark; Path=/, __Secure-better-auth.session_token=${value}; Path=/`,
});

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
