import type { ProcedureInput } from '@wemblix/schema/contract';
import type { ModelCatalogEntry, ModelCredential } from '@wemblix/schema/models';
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

type Moment = Parameters<ModelCall>[0] | 'open page';
/** What happens to a call: nothing came of it, its answer was lost, or the server refused it. */
type Fate = 'cut before' | 'cut after' | 'refused';

/** The part of a server that connects models. */
function createServer() {
  const connections: ModelCredential[] = [];
  const logins = new Set<string>();
  const cancelled: string[] = [];
  const fates = new Map<Moment, Fate[]>();
  const arrivals = new Map<Moment, () => void>();
  let count = 0;

  const keep = (provider: string, credentialId?: string | null) => {
    const saved = connections.find(({ id }) => id === credentialId);
    if (saved) return saved;
    count += 1;
    const label = 'The provider';
    const made = { id: `connection-${count}`, provider, label, hasKey: true, isDefault: false };
    connections.push(made);
    return made;
  };
  const providerOf = new Map<string, ProcedureInput<'models/beginOAuth'>>();
  const procedures: Partial<Record<Moment, (input: never) => unknown>> = {
    me: () => aMe(),
    'models/list': () => CATALOG,
    'models/credentials': () => [...connections],
    'models/connect': ({ provider, credentialId }: ModelCredential & { credentialId: string }) =>
      keep(provider, credentialId),
    'models/disconnect': () => {
      if (connections.length === 0) throw Object.assign(new Error('Gone'), { code: 'NOT_FOUND' });
      connections.pop();
    },
    'models/beginOAuth': (input: ProcedureInput<'models/beginOAuth'>) => {
      count += 1;
      const loginId = `login-${count}`;
      logins.add(loginId);
      providerOf.set(loginId, input);
      const mode = CATALOG.find(({ provider }) => provider === input?.provider)?.signIn;
      const verificationUri = 'https://sign-in.example';
      return { loginId, provider: '', verificationUri, expiresInSeconds: 60, mode, userCode: 'A1' };
    },
    'models/submitOAuthCode': () => ({ ok: true }),
    'models/completeOAuth': () => ({ status: 'ready' }),
    'models/finishOAuth': ({ loginId }: { loginId: string }) => {
      const login = providerOf.get(loginId);
      logins.delete(loginId);
      return keep(login?.provider ?? '', login?.credentialId);
    },
    'models/cancelOAuth': ({ loginId }: { loginId: string }) => {
      cancelled.push(loginId);
      logins.delete(loginId);
      return { ok: true };
    },
    'open page': () => undefined,
  };
  const reach = async (moment: Moment, input?: unknown, signal?: AbortSignal) => {
    if (signal?.aborted) throw signal.reason;
    const fate = fates.get(moment)?.shift();
    if (fate === 'cut before') throw new TypeError('Network request failed');
    if (fate === 'refused') throw Object.assign(new Error('Refused'), { status: 400 });
    const answer = procedures[moment]?.(input as never);
    arrivals.get(moment)?.();
    await Promise.resolve();
    if (signal?.aborted) throw signal.reason;
    if (fate === 'cut after') throw new TypeError('Network request failed');
    return answer;
  };
  return {
    connections,
    logins,
    cancelled,
    fates,
    /** Does something while the call is under way. */
    during: (moment: Moment, act: () => void) => arrivals.set(moment, act),
    openAddress: () => reach('open page') as Promise<void>,
    call: ((procedure, input, options) => reach(procedure, input, options?.signal)) as ModelCall,
  };
}

async function open(provider: string, server = createServer()) {
  const leave = jest.fn();
  const connection = createModelConnection({
    provider,
    credentialId: null,
    makeDefault: false,
    scope: 'account',
    call: server.call,
    openAddress: server.openAddress,
    announce: jest.fn(),
    goOn: async () => false,
    leave,
  });
  await connection.load();
  return { server, connection, leave };
}

const LOST: Fate[][] = [['cut before'], ['cut after'], ['cut after', 'cut after']];
test.each(LOST.flatMap((fates) => [[fates, []] as const, [fates, ['cut before']] as const]))(
  'answers that are lost (%j, and %j as it looks) make no second connection',
  async (fates, looks) => {
    const { server, connection } = await open('key');
    connection.edit({ apiKey: 'a-long-key' });
    server.fates.set('models/connect', [...fates]);
    server.fates.set('models/credentials', [...looks]);
    for (let press = 0; press < 4; press += 1) {
      connection.edit({ apiKey: 'a-long-key' });
      await connection.connect();
    }
    expect(server.connections).toHaveLength(1);
    expect(connection.getSnapshot()).toMatchObject({ credentialId: server.connections[0]?.id });
    expect(connection.getSnapshot().feedback).toMatchObject({ notice: 'Saved.' });
  },
);

test.each(LOST)('nor do those at the end of a sign-in (%s)', async (...fates) => {
  const { server, connection } = await open('device');
  server.fates.set('models/finishOAuth', fates);
  server.fates.set('models/credentials', ['cut before']);
  for (let press = 0; press < 4; press += 1) await connection.signIn.start();
  expect(server.connections).toHaveLength(1);
  expect(server.logins.size).toBe(0);
  expect(currentConnection(connection.getSnapshot())).toEqual(server.connections[0]);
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
test.each(waysOut)('%s: a sign-in that ends by %s during %s stays open nowhere', async (...out) => {
  const [provider, way, moment] = out;
  const { server, connection } = await open(provider);
  const { signIn } = connection;
  if (way === 'failure') server.fates.set(moment, ['refused']);
  else server.during(moment, way === 'cancel' ? signIn.cancel : connection.rest);
  await signIn.start();
  signIn.setCode('code');
  await signIn.submitCode();
  // A refused code may be corrected.
  if (moment === 'models/submitOAuthCode' && way === 'failure') {
    expect(signIn.getSnapshot()).toMatchObject({ code: 'code', starting: true });
    signIn.cancel();
  }
  expect(server.logins.size).toBe(0);
  expect(new Set(server.cancelled).size).toBe(server.cancelled.length);
  expect(signIn.getSnapshot()).toMatchObject({ starting: false, submitting: false, ticket: null });
  expect(connection.getSnapshot().feedback.error).toBe(way === 'failure' ? 'Refused' : undefined);
});

test('a form is unsaved until all of it was sent', async () => {
  const { server, connection } = await open('key');
  const isUnsaved = () => {
    const { form, savedForm } = connection.getSnapshot();
    return !isSameValue(form, savedForm);
  };
  expect(isUnsaved()).toBe(false);
  connection.edit({ apiKey: 'a-long-key' });
  server.fates.set('models/connect', ['refused']);
  expect([await connection.connect(), isUnsaved()]).toEqual([false, true]);
  expect([await connection.connect(), isUnsaved()]).toEqual([true, false]);

  connection.edit({ apiKey: 'another-key', maxTokens: '4096' });
  expect([await connection.connect({ settingsOnly: true }), isUnsaved()]).toEqual([true, true]);
  expect([await connection.connect(), isUnsaved()]).toEqual([true, false]);
});

test('limits that leave no room for a question are refused with a reason', async () => {
  const { server, connection } = await open('openai-compatible');
  connection.edit({
    baseUrl: 'http://own',
    modelId: 'm',
    maxTokens: '4096',
    contextWindow: '4096',
  });
  await connection.connect();
  const error = 'Maximum output tokens must leave room for input';
  expect(connection.getSnapshot().feedback).toEqual({ kind: 'connection', error });
  expect(server.connections).toEqual([]);
});

test('a connection whose end was not confirmed counts as disconnected', async () => {
  const { server, connection, leave } = await open('key');
  connection.edit({ apiKey: 'a-long-key' });
  await connection.connect();
  server.fates.set('models/disconnect', ['cut after']);
  await connection.disconnect();
  expect(leave).toHaveBeenCalledTimes(1);
});

test('a load that works takes back the complaint of the one before, and no other', async () => {
  const server = createServer();
  server.fates.set('me', ['cut before']);
  const { connection } = await open('key', server);
  const complaint = () => connection.getSnapshot().feedback.error;
  expect(complaint()).toBe('Could not reach the server');
  await connection.load();
  expect(complaint()).toBeUndefined();

  server.fates.set('models/connect', ['refused']);
  connection.edit({ apiKey: 'a-long-key' });
  await connection.connect();
  await connection.load();
  expect(complaint()).toBe('Refused');
});
