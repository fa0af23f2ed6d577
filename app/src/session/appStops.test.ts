/*
 * Replays session changes on a Map of stored records, with a fault at one write after another, and
 * compares the resulting state with those the scenario allows. runScenario makes the change in one
 * app, then starts further apps on copies of the records it left. untilNoFault raises the index
 * until a run no longer reaches its fault, so no test has to know how many writes a change takes.
 * Meanwhile, checkRequest collects mismatches of token and address in `leaks`, which must be empty
 * after each test.
 */
import { type App, type Faults, type Records, startApp } from './testing/appStarts';

// Session changes must be atomic, whichever write the device refuses and wherever the app is
// terminated: the next start finds either the old state or the new one. No request may send a token
// to a server that didn't issue it.

const HOME = 'https://home.example';
const OTHER = 'https://other.example';
const STANDARD = 'https://wemblix.example';
const headers = { 'X-Gate': 'home' };

/** Each token starts with the URL of the server that issued it. */
const aDevice = (more: Record<string, string> = {}): Records =>
  new Map(
    Object.entries({
      'wemblet.api_base': HOME,
      'wemblet.server_headers': JSON.stringify({ apiBase: HOME, headers }),
      ...more,
    }),
  );
/**
 * Both records must hold the same token: with another one, artifactCacheSession would create a new
 * folder name instead of returning 'old-files'.
 */
const signedIn = {
  'wemblet.session_token': `${HOME} 1`,
  'wemblet.artifact-cache-session': JSON.stringify({ token: `${HOME} 1`, namespace: 'old-files' }),
  'wemblet.space_id': 'first',
};
/**
 * The session still belongs to HOME, so a start that falls back to the default server must not use
 * its token.
 */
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

/**
 * The server is loaded first, because headers and space are read synchronously from what that load
 * has put in memory.
 */
async function stateOf(app: App): Promise<State> {
  const server = await app.loadApiBase();
  return {
    server,
    headers: app.serverHeaders(server),
    token: await app.loadSessionToken(),
    space: app.selectedSpaceId(),
  };
}

/** A request reads the token first and the address when it is sent: both must match at any time. */
async function checkRequest(app: App) {
  const token = await app.loadSessionToken();
  const server = app.currentApiBase();
  // Collected instead of thrown, since the late sign-in test below calls this check without
  // awaiting it.
  if (token && !token.startsWith(server)) leaks.push(`${token} went to ${server}`);
}
let leaks: string[] = [];
beforeEach(() => {
  leaks = [];
});
afterEach(() => expect(leaks).toEqual([]));

interface Scenario {
  records?: Record<string, string>;
  act: (app: App) => Promise<unknown>;
  before: State;
  after: State;
  /** Also acceptable if the device refuses too many writes to reach one of the others. */
  orElse?: State;
  /** Saved chats and unsent messages must still be found. */
  keepsFiles?: true;
}

/**
 * If the space can't be cleared, the token isn't saved, so it never ends up beside the old space.
 */
const signIn = (token: string) => async (app: App) =>
  (await app.clearSpace()) && app.saveSessionToken(token);

const serverChange: Scenario = {
  records: signedIn,
  act: (app) => app.saveApiBase(OTHER, { 'X-Gate': 'other' }),
  before: home,
  after: other,
};

const scenarios: Record<string, Scenario> = {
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
  'another space after the device refused the last one': {
    records: {
      ...signedIn,
      'wemblet.space_id': 'gone',
      'wemblet.space_rollback': JSON.stringify({ apiBase: HOME, spaceId: 'first' }),
    },
    // The expected state before is `home`, so a start must prefer 'first' in the rollback record
    // to the stored 'gone'. The new choice must in turn outlast that record, or the next start
    // would go back to 'first'.
    act: (app) => app.selectSpace('second'),
    before: home,
    after: { ...home, space: 'second' },
  },
  'a replacement for a deleted space': {
    records: signedIn,
    act: (app) => app.adoptDeletedSpaceFallback('second'),
    before: home,
    after: { ...home, space: 'second' },
    orElse: { ...home, space: null },
  },
  'another server': serverChange,
  'the default server': { ...serverChange, act: (app) => app.resetApiBase(), after: standard },
  'the same server with other headers': {
    records: signedIn,
    // For an unchanged address, moveTo only stores the server again and returns before it clears
    // anything. That is why token, space and files are expected to survive.
    act: (app) => app.saveApiBase(HOME, { 'X-Gate': 'changed' }),
    before: home,
    after: { ...home, headers: { 'X-Gate': 'changed' } },
    keepsFiles: true,
  },
  'a sign-in with a damaged stored address': {
    records: damaged,
    act: signIn(`${STANDARD} 1`),
    before: standard,
    after: { ...standard, token: `${STANDARD} 1` },
  },
  'another server with a damaged stored address': {
    ...serverChange,
    records: damaged,
    before: standard,
  },
};

const NEVER = Number.POSITIVE_INFINITY;
/**
 * A stop takes precedence over a refusal. With faults(3, [1]), write 0 has no fault, write 1 is
 * refused, write 2 has no fault, and the app stops at write 3.
 */
const faults =
  (stopAt: number, refused: number[] = []): Faults =>
  (index) =>
    index >= stopAt ? 'stop' : refused.includes(index) ? 'refuse' : undefined;

/**
 * Runs a scenario on a faulty device and checks the resulting state. Returns which faults occurred.
 */
async function runScenario(scenario: Scenario, stopAt: number, refused: number[] = []) {
  const { records, act, before, after, orElse = before, keepsFiles } = scenario;
  const disk = aDevice(records);
  const app = startApp(disk, faults(stopAt, refused), checkRequest);
  const isComplete = await app.run(async () => {
    await stateOf(app);
    // A refused write may make the change reject. What counts is the state it leaves.
    await act(app).catch(() => {});
  });
  // A refusal counts only if the run got that far. After writes 0 to 4, writes() is 5, so a
  // refusal planned for index 5 didn't occur, and the loop in the test ends.
  const isRefused = refused.some((index) => index < app.writes());
  // Without a fault the change has to succeed: keeping the old state is then a failure too.
  const allowed = isComplete && !isRefused ? [after] : [before, after, orElse];
  if (isComplete) expect(allowed).toContainEqual(await stateOf(app));

  // The next start may be terminated as well; the one after it completes.
  await untilNoFault(async (index) => {
    // Each attempt gets its own copy, so an interrupted start can't alter the records that the
    // next attempt begins with.
    const copy = new Map(disk);
    const isStopped = !(await startApp(copy, faults(index), checkRequest).run(stateOf));
    const last = startApp(copy, undefined, checkRequest);
    expect(allowed).toContainEqual(await stateOf(last));
    if (keepsFiles) {
      expect(await last.artifactCacheSession(await last.loadSessionToken())).toBe('old-files');
    }
    // After refused writes, only a stop at the first write of the next start is tried. This keeps
    // the number of runs down, since the callers already loop over the refused indexes.
    return isStopped && refused.length === 0;
  });
  return { isStopped: !isComplete, isRefused };
}

/** Calls `hasFault` with 0, 1, 2… until it resolves to false. */
async function untilNoFault(hasFault: (index: number) => Promise<boolean>) {
  for (let index = 0; await hasFault(index); index += 1);
}

test.each(Object.entries(scenarios))('%s is atomic', async (_, scenario) => {
  await untilNoFault(async (index) => (await runScenario(scenario, index)).isStopped);
  await untilNoFault(async (index) => (await runScenario(scenario, NEVER, [index])).isRefused);
  // Both a deletion and the empty value that would be written instead.
  await untilNoFault(
    async (index) => (await runScenario(scenario, NEVER, [index, index + 1])).isRefused,
  );
  // All further writes, as on a full device.
  await untilNoFault(async (index) => {
    const refused = Array.from({ length: 99 }, (_, offset) => index + offset);
    return (await runScenario(scenario, NEVER, refused)).isRefused;
  });
});

test('a rollback after a refused server change is atomic as well', async () => {
  await untilNoFault(async (index) => {
    const refused = [index, index + 1];
    // The stop comes after both refusals, so it can hit the writes that restore the old server.
    // With index 3 and later 0, writes 3 and 4 are refused and the app stops at write 5.
    await untilNoFault(
      async (later) => (await runScenario(serverChange, index + 2 + later, refused)).isStopped,
    );
    return (await runScenario(serverChange, NEVER, refused)).isRefused;
  });
});

test('discards a sign-in that completes while the server changes', async () => {
  await untilNoFault(async (index) => {
    const disk = aDevice(signedIn);
    let signingIn: Promise<unknown> | undefined;
    const app = startApp(disk, undefined, () => {
      void checkRequest(app);
      // Starts the sign-in once the server change has made exactly `index` writes, so each round
      // lets it compete with a different step.
      if (app.writes() !== index) return;
      signingIn = app
        .replaceSessionTokenIfCurrent(app.currentSessionGeneration(), `${HOME} late`)
        .catch(() => {});
    });
    await app.loadApiBase();
    await serverChange.act(app);
    await signingIn;
    expect(await stateOf(app)).toEqual(other);
    // The late token must be missing from the stored records too, not just from the memory of the
    // running app.
    expect(await stateOf(startApp(disk))).toEqual(other);
    return signingIn !== undefined;
  });
});

test.each(['wemblet.api_base', 'wemblet.server_headers'])(
  'while "%s" can’t be read, the app is signed out and deletes nothing',
  async (name) => {
    const disk = aDevice(signedIn);
    disk.get = (record) => {
      if (record === name) throw new Error('locked');
      // Calling disk.get here would run this replacement again without end, so the original method
      // is borrowed from the prototype.
      return Map.prototype.get.call(disk, record);
    };
    const app = startApp(disk, undefined, checkRequest);
    expect(await stateOf(app)).toEqual(standard);
    disk.get = Map.prototype.get;
    // The same app recovers: a failed search resets `loading` in loadApiBase, so the next call
    // reads the device again. Getting `home` back also shows that the token and space were not
    // deleted.
    expect(await stateOf(app)).toEqual(home);
  },
);

test('a sign-in keeps its server if the stored one becomes readable meanwhile', async () => {
  const disk = aDevice(signedIn);
  disk.get = () => {
    throw new Error('locked');
  };
  const app = startApp(disk, undefined, checkRequest);
  await app.loadApiBase();
  await app.clearSpace();
  const signingIn = app.saveSessionToken(`${STANDARD} 1`);
  // The stored address is HOME again while a token from STANDARD is being saved. If the load
  // adopted HOME now, that token would go to the wrong server.
  disk.get = Map.prototype.get;
  await Promise.all([app.loadApiBase(), signingIn]);
  const expected = { ...standard, token: `${STANDARD} 1` };
  expect([await stateOf(app), await stateOf(startApp(disk))]).toEqual([expected, expected]);
});

test('a damaged address neither signs in at the default server nor deletes anything', async () => {
  const disk = aDevice(damaged);
  expect(await stateOf(startApp(disk))).toEqual(standard);
  expect(disk).toEqual(aDevice(damaged));
});
