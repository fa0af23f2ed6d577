/*
 * Tests the controller of a model connection against a simulated server that keeps connections,
 * keys and open sign-ins in memory. A test opens a controller, which loads once, then plans faults
 * or a callback for certain requests, and compares the server's records with the controller's
 * snapshot. Faults are used up one per request, so their order matters, and those planned after
 * opening don't touch the first load. A new server is created for a controller unless one is
 * passed in.
 */
import type { ModelCatalogEntry, ModelConnectInput, ModelCredential } from '@wemblix/schema/models';
import { isSameValue } from '../state';
import { aMe } from '../testing';
import { createModelConnection, currentConnection, type ModelCall } from '.';

const entry = (provider: string, own: Partial<ModelCatalogEntry> = {}): ModelCatalogEntry => ({
  provider,
  providerName: 'The provider',
  id: 'model',
  label: 'Model',
  auth: 'both',
  ...own,
});
const CATALOG = [
  entry('key'),
  entry('device', { signIn: 'device-code' }),
  entry('paste', { signIn: 'auth-url' }),
  entry('openai-compatible'),
];

/**
 * Opening the sign-in page isn't a procedure, but it can fail or be interrupted in the same way.
 */
type Moment = Parameters<ModelCall>[0] | 'open page';
/** A simulated error: lost request, lost response or rejection. */
type Fate = 'cut before' | 'cut after' | 'refused' | undefined;

/** Simulates the procedures for model connections. */
function createServer() {
  const connections: ModelCredential[] = [];
  const keys = new Map<string, string>();
  const logins = new Map<string, ModelConnectInput>();
  const cancelled: string[] = [];
  // A request takes the first fate from its queue; undefined lets one request through, so
  // [undefined, 'cut before'] loses the second.
  const fates = new Map<Moment, Fate[]>();
  const arrivals = new Map<Moment, () => void>();
  let count = 0;

  // Creates or updates a connection. Defaults come first, then the saved fields, then the sent
  // ones, so fields that aren't sent survive an update. The key is stored apart, and the
  // connection shows just hasKey.
  const keep = ({ credentialId, apiKey, ...sent }: ModelConnectInput) => {
    count += 1;
    const id = credentialId ?? `connection-${count}`;
    // Without a match this is -1: connections[-1] spreads to nothing, and the new entry is
    // appended.
    const at = connections.findIndex((saved) => saved.id === id);
    const made = { id, hasKey: false, isDefault: false };
    const shown = { ...sent, ...(apiKey && { hasKey: true }) };
    const saved = { ...made, ...connections[at], ...shown } as ModelCredential;
    connections.splice(at < 0 ? connections.length : at, 1, saved);
    if (apiKey) keys.set(id, apiKey);
    return saved;
  };
  const procedures: Partial<Record<Moment, (input: never) => unknown>> = {
    me: () => aMe(),
    'models/list': () => CATALOG,
    'models/credentials': () => [...connections],
    'models/connect': keep,
    'models/disconnect': () => {
      if (connections.length === 0) throw Object.assign(new Error('Gone'), { code: 'NOT_FOUND' });
      connections.pop();
    },
    'models/beginOAuth': (input: ModelConnectInput) => {
      count += 1;
      const loginId = `login-${count}`;
      // The input waits here until the sign-in is finished or canceled, so the size of this map
      // tells how many are still open.
      logins.set(loginId, input);
      const mode = CATALOG.find(({ provider }) => provider === input.provider)?.signIn;
      const verificationUri = 'https://sign-in.example';
      return { loginId, provider: '', verificationUri, expiresInSeconds: 60, mode, userCode: 'A1' };
    },
    'models/submitOAuthCode': () => ({ ok: true }),
    'models/completeOAuth': () => ({ status: 'ready' }),
    'models/finishOAuth': ({ loginId }: { loginId: string }) => {
      const saved = keep(logins.get(loginId)!);
      saved.authKind = 'oauth';
      logins.delete(loginId);
      return saved;
    },
    'models/cancelOAuth': ({ loginId }: { loginId: string }) => {
      cancelled.push(loginId);
      logins.delete(loginId);
      return { ok: true };
    },
    'open page': () => undefined,
  };
  // The position of a check decides what the server has done: 'cut before' and 'refused' fail
  // before the procedure runs, while 'cut after' fails when its effect is already stored. A
  // procedure without an implementation answers undefined.
  const reach = async (moment: Moment, input?: unknown, signal?: AbortSignal) => {
    if (signal?.aborted) throw signal.reason;
    const fate = fates.get(moment)?.shift();
    if (fate === 'cut before') throw new TypeError('Network request failed');
    if (fate === 'refused') throw Object.assign(new Error('Refused'), { status: 400 });
    const answer = procedures[moment]?.(input as never);
    // The callback runs when the procedure has taken effect but the caller has no answer yet. If
    // it aborts the signal, the check below rejects the request although the server has done its
    // work.
    arrivals.get(moment)?.();
    await Promise.resolve();
    if (signal?.aborted) throw signal.reason;
    if (fate === 'cut after') throw new TypeError('Network request failed');
    return answer;
  };
  return {
    connections,
    keys,
    keep,
    logins,
    cancelled,
    fates,
    /** Runs a callback while a request is pending. */
    during: (moment: Moment, act: () => void) => arrivals.set(moment, act),
    openPage: () => reach('open page') as Promise<void>,
    call: ((procedure, input, options) => reach(procedure, input, options?.signal)) as ModelCall,
  };
}

async function open(provider: string, server = createServer(), credentialId: string | null = null) {
  const connection = createModelConnection({
    provider,
    credentialId,
    makeDefault: false,
    scope: 'account',
    call: server.call,
    openPage: server.openPage,
    announce: jest.fn(),
    goOn: async () => false,
  });
  await connection.load();
  const isUnsaved = () => {
    const { form, savedForm } = connection.getSnapshot();
    return !isSameValue(form, savedForm);
  };
  return { server, connection, isUnsaved };
}

// Credentials are listed before creating a connection, and again after a lost response.
test.each<[Fate[], Fate[], number]>([
  [['cut before'], [], 1],
  [['cut after'], [], 1],
  [['cut after'], ['cut before'], 1],
  [['cut after'], [undefined, 'cut before'], 2],
])('with lost responses (%j, for the list %j), there are %d connections', async (...lost) => {
  const [fates, lists, count] = lost;
  const key = await open('key');
  // The lists are copied because the server removes entries as it uses them; otherwise the sign-in
  // below would run without faults.
  key.server.fates.set('models/connect', [...fates]);
  // The first entry meets the list fetched before creating, the second the one fetched after a
  // lost response. In the last case that second list is lost too, so the first connection can't be
  // recognized and another press creates a second one.
  key.server.fates.set('models/credentials', [...lists]);
  // Four presses exceed the planned faults, so the later ones succeed and must not add yet another
  // connection.
  for (let press = 0; press < 4; press += 1) {
    key.connection.edit({ apiKey: 'a-long-key' });
    await key.connection.connect();
  }
  expect(key.server.connections).toHaveLength(count);
  expect(key.connection.getSnapshot().feedback).toMatchObject({ notice: 'Saved.' });

  const device = await open('device');
  device.server.fates.set('models/finishOAuth', [...fates]);
  device.server.fates.set('models/credentials', [...lists]);
  for (let press = 0; press < 4; press += 1) await device.connection.signIn.start();
  expect(device.server.connections).toHaveLength(count);
  expect(device.server.logins.size).toBe(0);
  const connection = currentConnection(device.connection.getSnapshot());
  expect(connection).toEqual(device.server.connections.at(-1));
});

const OWN_SERVER = { provider: 'openai-compatible', baseUrl: 'http://own/v1', modelId: 'm' };

test('a connection created on another device is never mistaken for the new one', async () => {
  const { server, connection } = await open('openai-compatible');
  const office = { ...OWN_SERVER, label: 'Office', baseUrl: 'http://office/v1', apiKey: 'office' };
  // The list is copied before this callback runs, so the listing before creation lacks the office
  // connection and the next one has it, just as if it were the new one. The length check adds it
  // once.
  server.during('models/credentials', () => {
    if (server.connections.length === 0) server.keep(office);
  });
  server.fates.set('models/connect', ['cut before']);
  connection.edit({ baseUrl: 'http://own/v1', modelId: 'm', apiKey: 'own' });
  await connection.connect();
  // The first attempt was lost before it reached the server, so this one must create a connection
  // and leave the office key untouched.
  await connection.connect();
  expect(server.connections).toMatchObject([
    { label: 'Office', baseUrl: 'http://office/v1' },
    { label: 'The provider', baseUrl: 'http://own/v1' },
  ]);
  expect([...server.keys.values()]).toEqual(['office', 'own']);
});

test('returning to the screen updates the form only if it has no unsaved input', async () => {
  const server = createServer();
  const { id } = server.keep({ ...OWN_SERVER, label: 'Home', apiKey: 'old' });
  const { connection } = await open('openai-compatible', server, id);
  const comeBack = async () => {
    connection.rest();
    await connection.load();
    return connection.getSnapshot().form;
  };
  // Changes the server's copy alone; the form has no unsaved input, so it takes over the new
  // address.
  server.keep({ ...OWN_SERVER, credentialId: id, baseUrl: 'http://moved/v1' });
  expect(await comeBack()).toMatchObject({ baseUrl: 'http://moved/v1' });

  const typed = { baseUrl: 'http://new/v1', apiKey: 'new' };
  connection.edit(typed);
  expect(await comeBack()).toMatchObject(typed);
  await connection.connect();
  expect(server.connections).toMatchObject([{ id, baseUrl: 'http://new/v1' }]);
  expect(await comeBack()).toMatchObject({ baseUrl: 'http://new/v1', apiKey: '' });
});

test('values of a newer server are kept when another setting is saved', async () => {
  const server = createServer();
  // The cast admits values that the types don't know. They must survive a save that changes just
  // the output limit.
  const added = { apiProtocol: 'grpc', thinkingLevel: 'ultra' } as unknown as ModelConnectInput;
  const { id } = server.keep({ ...added, ...OWN_SERVER, reasoning: true });
  const { connection } = await open('openai-compatible', server, id);
  connection.edit({ maxTokens: '100' });
  await connection.connect();
  expect(server.connections).toMatchObject([{ ...added, maxTokens: 100 }]);
});

const MOMENTS = {
  device: ['models/beginOAuth', 'open page', 'models/completeOAuth', 'models/finishOAuth'],
  paste: [
    'models/beginOAuth',
    'open page',
    'models/submitOAuthCode',
    'models/completeOAuth',
    'models/finishOAuth',
  ],
} as const;
const waysOut = Object.entries(MOMENTS).flatMap(([provider, moments]) =>
  moments.flatMap((moment) =>
    (['cancel', 'leave', 'failure'] as const).map((way) => [provider, way, moment] as const),
  ),
);
test.each(waysOut)(
  '%s: a sign-in that ends by %s during %s is canceled on the server',
  async (...out) => {
    const [provider, way, moment] = out;
    const { server, connection } = await open(provider);
    const { signIn } = connection;
    if (way === 'failure') server.fates.set(moment, ['refused']);
    else server.during(moment, way === 'cancel' ? signIn.cancel : connection.rest);
    // Undisturbed, a device sign-in runs to its end here, while a paste sign-in waits with a
    // ticket for the code. If it has already ended, there is no ticket and submitting must change
    // nothing.
    await signIn.start();
    if (signIn.getSnapshot().ticket) signIn.setCode('code');
    await signIn.submitCode();
    // After a rejected code, the sign-in continues.
    if (moment === 'models/submitOAuthCode' && way === 'failure') {
      // The typed code is kept for another try, so the test has to cancel before the common
      // checks.
      expect(signIn.getSnapshot()).toMatchObject({ code: 'code', starting: true });
      signIn.cancel();
    }
    expect(server.logins.size).toBe(0);
    expect(new Set(server.cancelled).size).toBe(server.cancelled.length);
    expect(signIn.getSnapshot()).toMatchObject({
      starting: false,
      submitting: false,
      ticket: null,
    });
    expect(connection.getSnapshot().feedback.error).toBe(way === 'failure' ? 'Refused' : undefined);
  },
);

test('a form is unsaved until all of its fields are sent', async () => {
  const { server, connection, isUnsaved } = await open('key');
  expect(isUnsaved()).toBe(false);
  connection.edit({ apiKey: 'a-long-key' });
  server.fates.set('models/connect', ['refused']);
  expect([await connection.connect(), isUnsaved()]).toEqual([false, true]);
  expect([await connection.connect(), isUnsaved()]).toEqual([true, false]);

  connection.edit({ apiKey: 'another-key', maxTokens: '4096' });
  // Saving the settings alone leaves the new key unsent, so the form still counts as unsaved.
  expect([await connection.connect({ settingsOnly: true }), isUnsaved()]).toEqual([false, true]);
  expect([await connection.connect(), isUnsaved()]).toEqual([true, false]);
});

test('limits without room for a prompt are rejected with a reason', async () => {
  const { server, connection } = await open('openai-compatible');
  // An output of 4096 tokens fills the whole window of 4096 and leaves nothing for a prompt. This
  // must be caught before a connection is created.
  connection.edit({
    baseUrl: 'http://own',
    modelId: 'm',
    maxTokens: '4096',
    contextWindow: '4096',
  });
  const error = 'Maximum output tokens must leave room for input';
  await connection.connect();
  expect(connection.getSnapshot().feedback).toEqual({ kind: 'connection', error });
  expect(server.connections).toEqual([]);
});

test('disconnecting succeeds if an earlier request has already removed the connection', async () => {
  const { server, connection } = await open('key');
  connection.edit({ apiKey: 'a-long-key' });
  await connection.connect();
  // The server removes the connection although the caller sees an error. The second call then gets
  // NOT_FOUND, which must count as success.
  server.fates.set('models/disconnect', ['cut after']);
  await expect(connection.disconnect()).rejects.toThrow();
  await connection.disconnect();
  expect(currentConnection(connection.getSnapshot())).toBeUndefined();
});

test('a successful load clears the error of the previous load only', async () => {
  const server = createServer();
  // Set before opening, because the load that has to fail is the one inside open.
  server.fates.set('me', ['cut before']);
  const { connection } = await open('openai-compatible', server);
  const complaint = () => connection.getSnapshot().feedback.error;
  expect(complaint()).toBe('Could not reach the server');
  await connection.load();
  expect(complaint()).toBeUndefined();

  // This error comes from the search for models, so a later successful load must leave it in
  // place.
  server.fates.set('models/probeOpenAiCompatible', ['refused']);
  connection.edit({ baseUrl: 'http://own' });
  await connection.findModels();
  await connection.load();
  expect(complaint()).toBe('Refused');
});
