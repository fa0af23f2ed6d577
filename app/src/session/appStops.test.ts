import { type App, type Faults, type Records, startApp } from './testing/appStarts';

// Whatever the device refuses, and wherever it ends the app: a change of the session is done or not.
// The next start finds the old state or the new one, and no request on the way takes a token to a
// server that did not give it.

const HOME = 'https://home.example';
const OTHER = 'https://other.example';
const STANDARD = 'https://wemblix.example';
const headers = { 'X-Gate': 'home' };

/** Tokens are named for the server that gave them. */
const aDevice = (more: Record<string, string> = {}): Records =>
  new Map(
    Object.entries({
      'wemblet.api_base': HOME,
      'wemblet.server_headers': JSON.stringify({ apiBase: HOME, headers }),
      ...more,
    }),
  );
const signedIn = {
  'wemblet.session_token': `${HOME} 1`,
  'wemblet.artifact-cache-session': JSON.stringify({ token: `${HOME} 1`, namespace: 'old-files' }),
  'wemblet.space_id': 'first',
};
const damaged = { ...signedIn, 'wemblet.api_base': 'ftp://home.example' };

interface State {
  server: string;
  headers: object;
  token: string;
  space: string | null;
}

const out: State = { server: HOME, headers, token: '', space: null };
const home: State = { server: HOME, headers, token: `${HOME} 1`, space: 'first' };
const standard: State = { server: STANDARD, headers: {}, token: '', space: null };
const other: State = { server: OTHER, headers: { 'X-Gate': 'other' }, token: '', space: null };

async function stateOf(app: App): Promise<State> {
  const server = await app.loadApiBase();
  return {
    server,
    headers: app.serverHeaders(server),
    token: await app.loadSessionToken(),
    space: app.selectedSpaceId(),
  };
}

/** A request takes the token first and the address as it leaves: they must fit at any moment. */
async function ask(app: App) {
  const token = await app.loadSessionToken();
  const server = app.currentApiBase();
  if (token && !token.startsWith(server)) leaks.push(`${token} went to ${server}`);
}
let leaks: string[] = [];
beforeEach(() => {
  leaks = [];
});
afterEach(() => expect(leaks).toEqual([]));

interface Story {
  records?: Record<string, string>;
  act: (app: App) => Promise<unknown>;
  before: State;
  after: State;
  /** Good as well where the device refused too much for either. */
  orElse?: State;
  /** The same person goes on, and finds saved chats and unsent messages. */
  keepsFiles?: true;
}

const signIn = (token: string) => async (app: App) =>
  (await app.clearSpace()) && app.saveSessionToken(token);

const moves: Story = {
  records: signedIn,
  act: (app) => app.saveApiBase(OTHER, { 'X-Gate': 'other' }),
  before: home,
  after: other,
};

const stories: Record<string, Story> = {
  'a sign-in': { act: signIn(`${HOME} 2`), before: out, after: { ...out, token: `${HOME} 2` } },
  'a new token for the same person': {
    records: signedIn,
    act: (app) => app.rotateSessionTokenIfCurrent(0, `${HOME} 1`, `${HOME} 2`),
    before: home,
    after: { ...home, token: `${HOME} 2` },
    keepsFiles: true,
  },
  'another space': {
    records: signedIn,
    act: (app) => app.selectSpace('second'),
    before: home,
    after: { ...home, space: 'second' },
    keepsFiles: true,
  },
  'another space where the device had refused the last one': {
    records: {
      ...signedIn,
      'wemblet.space_id': 'gone',
      'wemblet.space_rollback': JSON.stringify({ apiBase: HOME, spaceId: 'first' }),
    },
    act: (app) => app.selectSpace('second'),
    before: home,
    after: { ...home, space: 'second' },
  },
  'a space in place of a deleted one': {
    records: signedIn,
    act: (app) => app.adoptDeletedSpaceFallback('second'),
    before: home,
    after: { ...home, space: 'second' },
    orElse: { ...home, space: null },
  },
  'another server': moves,
  'the default server': { ...moves, act: (app) => app.resetApiBase(), after: standard },
  'the same server with other headers': {
    records: signedIn,
    act: (app) => app.saveApiBase(HOME, { 'X-Gate': 'changed' }),
    before: home,
    after: { ...home, headers: { 'X-Gate': 'changed' } },
    keepsFiles: true,
  },
  'a sign-in where the stored address is damaged': {
    records: damaged,
    act: signIn(`${STANDARD} 1`),
    before: standard,
    after: { ...standard, token: `${STANDARD} 1` },
  },
  'another server where the stored address is damaged': {
    ...moves,
    records: damaged,
    before: standard,
  },
};

const NEVER = Number.POSITIVE_INFINITY;
const faults =
  (stopAt: number, refused: number[] = []): Faults =>
  (place) =>
    place >= stopAt ? 'stop' : refused.includes(place) ? 'refuse' : undefined;

/** Plays a story on a faulty device and looks what is left. Gives whether the faults came to bear. */
async function play(story: Story, stopAt: number, refused: number[] = []) {
  const { records, act, before, after, orElse = before, keepsFiles } = story;
  const disk = aDevice(records);
  const app = startApp(disk, faults(stopAt, refused), ask);
  const isThrough = await app.run(async () => {
    await stateOf(app);
    await act(app).catch(() => {});
  });
  const isRefused = refused.some((place) => place < app.writes());
  const allowed = isThrough && !isRefused ? [after] : [before, after, orElse];
  if (isThrough) expect(allowed).toContainEqual(await stateOf(app));

  // The next start may end early as well; the one after it runs through.
  await atEveryPlace(async (place) => {
    const copy = new Map(disk);
    const isStopped = !(await startApp(copy, faults(place), ask).run(stateOf));
    const last = startApp(copy, undefined, ask);
    expect(allowed).toContainEqual(await stateOf(last));
    if (keepsFiles) {
      expect(await last.artifactCacheSession(await last.loadSessionToken())).toBe('old-files');
    }
    return isStopped && refused.length === 0;
  });
  return { isStopped: !isThrough, isRefused };
}

/** Tries 0, 1, 2 … until nothing was hit any more. */
async function atEveryPlace(isHit: (place: number) => Promise<boolean>) {
  for (let place = 0; await isHit(place); place += 1);
}

test.each(Object.entries(stories))('%s is done or not', async (_, story) => {
  await atEveryPlace(async (place) => (await play(story, place)).isStopped);
  await atEveryPlace(async (place) => (await play(story, NEVER, [place])).isRefused);
  // A deletion, and the empty text that was to take its place.
  await atEveryPlace(async (place) => (await play(story, NEVER, [place, place + 1])).isRefused);
});

test('the way back from a refused move may be cut short too', async () => {
  await atEveryPlace(async (place) => {
    const refused = [place, place + 1];
    await atEveryPlace(async (later) => (await play(moves, place + 2 + later, refused)).isStopped);
    return (await play(moves, NEVER, refused)).isRefused;
  });
});

test('a sign-in that ends while the server changes is not kept for the new one', async () => {
  await atEveryPlace(async (place) => {
    const disk = aDevice(signedIn);
    let signingIn: Promise<unknown> | undefined;
    const app = startApp(disk, undefined, () => {
      void ask(app);
      if (app.writes() !== place) return;
      signingIn = app
        .replaceSessionTokenIfCurrent(app.currentSessionGeneration(), `${HOME} late`)
        .catch(() => {});
    });
    await app.loadApiBase();
    await moves.act(app);
    await signingIn;
    expect(await stateOf(app)).toEqual(other);
    expect(await stateOf(startApp(disk))).toEqual(other);
    return signingIn !== undefined;
  });
});

test.each(['wemblet.api_base', 'wemblet.server_headers'])(
  'while "%s" can’t be read nobody is signed in, and nothing is lost',
  async (name) => {
    const disk = aDevice(signedIn);
    disk.get = (record) => {
      if (record === name) throw new Error('locked');
      return Map.prototype.get.call(disk, record);
    };
    const app = startApp(disk, undefined, ask);
    expect(await stateOf(app)).toEqual(standard);
    disk.get = Map.prototype.get;
    expect(await stateOf(app)).toEqual(home);
  },
);

test('a damaged address signs nobody in at the default server, and deletes nothing', async () => {
  const disk = aDevice(damaged);
  expect(await stateOf(startApp(disk))).toEqual(standard);
  expect(disk).toEqual(aDevice(damaged));
});
