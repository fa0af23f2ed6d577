/** @jest-environment node */
import { errorText } from '@wemblix/client/server';

import { DEMO_LOGIN, type LocalServer } from '../../../localServer/src';
import { saveApiBase } from '../session/changeServer';
import {
  loadSessionToken,
  loadVerifiedIntegrationsScope,
  saveSessionToken,
  subscribeSessionGeneration,
} from '../session/sessionToken';
import { selectedSpaceId, selectSpace } from '../session/spaceSelection';
import { changePassword } from './passwordChange';
import { type RpcOptions, rpc } from './procedureCall';
import { isServerReachable, subscribeServerReachable } from './reachability';
import { captureApiRequestContext, configureClientBuild } from './requestContext';
import type { RpcHttpError } from './rpcHttpError';
import { subscribeSessionRejected, whileSessionMayEnd } from './sessionRejection';
import { signIn } from './signInRequests';
import { rpcIn } from './spaceCall';
import { signedInServer } from './testing/realServer';

let server: LocalServer;
const onUpdateRequired = jest.fn();
const onRejected = jest.fn();

beforeEach(async () => {
  jest.clearAllMocks();
  server = await signedInServer();
  configureClientBuild({ headers: () => ({ 'x-build': '7' }), onUpdateRequired });
});
afterEach(() => server.stop());
// Subscribed once for the whole module; `clearAllMocks` resets the count before a test but keeps
// the subscription.
subscribeSessionRejected(onRejected);

const OFFLINE = 'Could not reach the server';
const FALLBACK = 'Something went wrong. Try again.';
const html = { 'content-type': 'text/html' };
/**
 * Aborted before a request uses it. The request must then fail with this reason and must not count
 * as a sign that the server is unreachable.
 */
const cancelled = new AbortController();
cancelled.abort(new Error('No longer wanted'));

type Fault = Parameters<LocalServer['failNext']>[1];
interface Failure extends Partial<Omit<RpcHttpError, 'cause' | 'stack'>> {
  /** The localized error. */
  text: string;
  /**
   * Whether the server counts as reachable after the failure; the test assumes true if this is
   * omitted.
   */
  reachable?: boolean;
}
/**
 * Each row has the end of the test's title, the fault, the options of the call and the expected
 * error. HTML with status 401 or 200 is taken for a page from something in between, so the server
 * counts as unreachable, whereas HTML with status 500 is still an answer of the server. A
 * `retry-after` of 120 seconds becomes 120,000 ms. The length 16777217 is one byte more than 16
 * MiB.
 */
const faults: [string, Fault, RpcOptions, Failure][] = [
  ['hangs', 'hang', { timeoutMs: 60 }, { name: 'TimeoutError', text: OFFLINE, reachable: false }],
  ['is cut off', 'cutBefore', {}, { text: OFFLINE, reachable: false }],
  ['was not waited for', 'hang', { signal: cancelled.signal }, { text: 'No longer wanted' }],
  [
    'is behind a gateway that fails',
    { status: 503, headers: { 'retry-after': '120' } },
    {},
    { status: 503, retryAfterMs: 120_000, text: OFFLINE, reachable: false },
  ],
  [
    'is behind a gateway with a login of its own',
    { status: 401, body: '<h1>Log in</h1>', headers: html },
    {},
    { status: 502, text: OFFLINE, reachable: false },
  ],
  [
    'refuses',
    { status: 400, body: '{"json":{"message":"Group not found","code":"GONE","data":{"a":1}}}' },
    {},
    { status: 400, code: 'GONE', data: { a: 1 }, text: 'Group not found' },
  ],
  [
    'refuses in HTML',
    { status: 500, body: '<h1>Oops</h1>', headers: html },
    {},
    { status: 500, code: undefined, text: FALLBACK },
  ],
  [
    'answers in HTML',
    { status: 200, body: '<h1>Welcome</h1>', headers: html },
    {},
    { text: OFFLINE, reachable: false },
  ],
  [
    'breaks off in the middle of its answer',
    { status: 200, body: '{"json":{"userId":"us' },
    {},
    { text: OFFLINE, reachable: false },
  ],
  [
    'answers too much',
    { status: 200, headers: { 'content-length': '16777217' } },
    {},
    { text: FALLBACK },
  ],
  ['finds us too old', { status: 426 }, {}, { status: 426, text: FALLBACK }],
];

test.each(faults)(
  'handles a server that %s',
  async (_, fault, options, { text, reachable = true, ...fields }) => {
    const token = await loadSessionToken();
    // Reachability is shared by the tests of this module, so a successful request first brings it
    // to a known state.
    await rpc('me');
    expect(isServerReachable()).toBe(true);

    server.failNext('me', fault);
    const error = await rpc('me', undefined, options).catch((failure) => failure);
    expect(error).toMatchObject(fields);
    expect(errorText(error)).toBe(text);
    expect(isServerReachable()).toBe(reachable);
    // None of these faults may end the session, not even the 401 of the gateway.
    expect(await loadSessionToken()).toBe(token);
    expect(onUpdateRequired).toHaveBeenCalledTimes(error.status === 426 ? 1 : 0);
  },
);

test('reads a slow response as long as data arrives', async () => {
  const read = (pieces: string[]) => {
    const body = new ReadableStream({
      async pull(controller) {
        const piece = pieces.shift();
        // For 'silence' the promise is never resolved, so the stream stays open without data.
        // Other pieces arrive after 50 ms, and so does the end of the stream.
        await new Promise((resolve) => piece !== 'silence' && setTimeout(resolve, 50));
        if (piece) controller.enqueue(Buffer.from(piece));
        else controller.close();
      },
    });
    jest.spyOn(globalThis, 'fetch').mockResolvedValueOnce(new Response(body));
    return rpc('me', undefined, { timeoutMs: 120 });
  };
  await expect(read(['{"json"', 'silence'])).rejects.toThrow('Request timed out');
  // Five pieces and the end take about 300 ms, well over the limit of 120 ms, but no gap is longer
  // than about 50 ms. The limit therefore has to apply to the silence between pieces, not to the
  // whole response.
  expect(await read(['{"json"', ':', '"A', 'da', '"}'])).toBe('Ada');
  jest.restoreAllMocks();
});

const respondAfter =
  (ms: number, response = new Response('{"json":{}}')) =>
  (_: unknown, { signal }: RequestInit = {}) =>
    new Promise<Response>((resolve, reject) => {
      setTimeout(() => resolve(response), ms);
      signal?.addEventListener('abort', () => reject(signal.reason));
    });

// The first request gets no answer for 10 s and fails. The second receives a piece every second
// until 21 s. The third is answered after 25 s, which is only 4 s after the last piece of the
// second, so it succeeds.
test('data for a request restarts the time limit of later ones, but not of earlier ones', async () => {
  jest.useFakeTimers();
  let pieces = 20;
  const download = new ReadableStream({
    async pull(controller) {
      await new Promise((resolve) => setTimeout(resolve, 1000));
      // Sends 20 blanks and then the JSON, one piece per second. JSON allows leading blanks, so
      // the body can still be parsed.
      controller.enqueue(Buffer.from(pieces ? ' ' : '{"json":{}}'));
      if (pieces-- === 0) controller.close();
    },
  });
  jest
    .spyOn(globalThis, 'fetch')
    .mockImplementationOnce(respondAfter(10_000))
    .mockImplementationOnce(respondAfter(0, new Response(download)))
    .mockImplementationOnce(respondAfter(25_000));
  const outcomes = Promise.allSettled([rpc('me'), rpc('me'), rpc('me')]);
  await jest.advanceTimersByTimeAsync(25_000);
  expect((await outcomes).map(({ status }) => status)).toEqual([
    'rejected',
    'fulfilled',
    'fulfilled',
  ]);
  jest.useRealTimers();
  jest.restoreAllMocks();
});

test('a long text has enough time on a slow connection', async () => {
  jest.useFakeTimers();
  // Takes as long as a text of 60 kB at 50 kbit/s.
  jest.spyOn(globalThis, 'fetch').mockImplementation(respondAfter(9600));
  const send = (text: string) => rpc('agentSkills/create', { content: text });
  // Both answers take 9.6 s. The short text must time out before that and the long one must not,
  // so the time limit has to grow with the size of the body.
  const outcomes = Promise.allSettled([send('Hi'), send('a'.repeat(60_000))]);
  await jest.advanceTimersByTimeAsync(9600);
  expect((await outcomes).map(({ status }) => status)).toEqual(['rejected', 'fulfilled']);
  jest.useRealTimers();
  jest.restoreAllMocks();
});

test('a captive portal does not make the server look reachable again', async () => {
  const changes: boolean[] = [];
  const unsubscribe = subscribeServerReachable(() => changes.push(isServerReachable()));
  const page = { status: 200, body: '<h1>Welcome on board</h1>', headers: html };
  // One page for each of the two calls below. The second arrives when the server already counts as
  // unreachable, and its status 200 must not change that.
  server.failNext('me', page, page);
  for (const _ of [1, 2]) await expect(rpc('me')).rejects.toThrow(OFFLINE);
  unsubscribe();
  expect(changes).toEqual([false]);
});

test('sends token, space and build with a request', async () => {
  await selectSpace('space-studio');
  expect(await rpc('me')).toMatchObject({ spaceId: 'space-studio' });
  const { body, headers } = server.requests.at(-1)!;
  // A call without input sends an empty object.
  expect(JSON.parse(body)).toEqual({ json: {} });
  expect(headers).toMatchObject({
    origin: 'wemblet://',
    authorization: `Bearer ${await loadSessionToken()}`,
    'x-wemblet-space-id': 'space-studio',
    'x-wemblet-ui-locale': 'en',
    'x-wemblet-reads-templates': '1',
    'x-build': '7',
    traceparent: expect.stringMatching(/^00-[\da-f]{32}-[\da-f]{16}-01$/),
  });
});

test.each([
  ['of the selected space', rpc],
  ['that names its space', rpcIn('space-home')],
])('a request %s keeps its space when another one is selected', async (_, call) => {
  await selectSpace('space-home');
  // The request has to take its space at the time of the call, because another one is selected
  // before the reply is awaited.
  const reply = call('me');
  await selectSpace('space-studio');
  expect(await reply).toMatchObject({ spaceId: 'space-home' });
});

const refused = { status: 401, body: '{"json":{"message":"Please sign in"}}' };
const unreachable = { status: 503 };
const listBots = () => rpc('bots/list');
/**
 * With a context of its own, the call leaves it to the caller to react to a 401: the error is
 * thrown and the session stays.
 */
const inOwnContext = async () =>
  rpc('bots/list', undefined, { requestContext: await captureApiRequestContext() });

interface Unauthorized {
  selected?: string;
  code?: string;
  call?(): Promise<unknown>;
  /** Response to the request without a space. */
  spaces?: Fault;
  /**
   * What remains after the call: whether a token is still stored, and which space is selected.
   */
  left: { signedIn: boolean; space: string | null };
}
/**
 * Without a selected space, a 401 ends the session unless the caller handles that itself or the
 * password is being changed. With one, a request for the spaces decides: if it succeeds, just the
 * selection is dropped; if it is refused, the session ends; if it gets no usable answer, both are
 * kept. A 401 that asks for a proof of identity changes neither.
 */
const unauthorized: [string, Unauthorized][] = [
  ['the session is over', { left: { signedIn: false, space: null } }],
  ['a task sees to that itself', { call: inOwnContext, left: { signedIn: true, space: null } }],
  [
    'the password is being changed',
    { call: () => whileSessionMayEnd(listBots), left: { signedIn: true, space: null } },
  ],
  [
    'a proof of identity is wanted',
    {
      selected: 's1',
      code: 'IDENTITY_CONFIRMATION_REQUIRED',
      left: { signedIn: true, space: 's1' },
    },
  ],
  ['its space is gone', { selected: 's1', left: { signedIn: true, space: null } }],
  [
    'nobody can tell why',
    { selected: 's1', spaces: unreachable, left: { signedIn: true, space: 's1' } },
  ],
  [
    'both space and session are gone',
    { selected: 's1', spaces: refused, left: { signedIn: false, space: 's1' } },
  ],
];

test.each(unauthorized)('after a 401, when %s', async (_, story) => {
  const { selected, code, call, spaces, left } = story;
  if (selected) await selectSpace(selected);
  // `JSON.stringify` leaves out `code` if it is undefined.
  const body = JSON.stringify({ json: { message: 'Please sign in', code } });
  server.failNext('bots/list', { status: 401, body });
  if (spaces) server.failNext('spaces/list', spaces);
  // If the cause of the 401 could not be determined, the user must not be told to sign in.
  await expect((call ?? listBots)()).rejects.toThrow(
    spaces === unreachable ? FALLBACK : 'Please sign in',
  );
  expect({ signedIn: (await loadSessionToken()) !== '', space: selectedSpaceId() }).toEqual(left);
  expect(onRejected).toHaveBeenCalledTimes(left.signedIn ? 0 : 1);
});

test('concurrent requests for a deleted space are all retried without it', async () => {
  await selectSpace('gone');
  // Holding one of the two requests makes sure that their 401 responses arrive one after the
  // other. The late one finds no selected space any more and must still be retried, not taken for
  // the end of the session.
  const release = server.hold('me');
  const calls = Promise.all([rpc('spaces/list'), rpc('me')]);
  await arrived('me');
  // The second 401 arrives after the first has been handled.
  while (selectedSpaceId()) await new Promise(setImmediate);
  release();
  const home = { id: 'space-home' };
  expect(await calls).toMatchObject([{ current: home }, { spaceId: home.id }]);
  expect(selectedSpaceId()).toBeNull();
});

test('a request for another space does not change the verified scope', async () => {
  await selectSpace('space-home');
  await rpc('me');
  await rpc('me', undefined, { requestContext: await captureApiRequestContext('space-studio') });
  // Gives a late change of the scope a chance to show before it is checked.
  await new Promise(setImmediate);
  expect(await loadVerifiedIntegrationsScope()).toMatchObject({ selectionId: 'space-home' });
});

/**
 * Waits until the server has received a request for the procedure. An earlier request of the same
 * test also counts, so this is useful just for the first one. `setImmediate` lets network events
 * be handled between the checks.
 */
const arrived = async (procedure: string) => {
  while (!server.requests.some(({ path }) => path === procedure)) await new Promise(setImmediate);
};

/**
 * Ending the sessions on the server first makes the old token invalid, so a request that still
 * carries it gets a 401.
 */
const signInAgain = async () => {
  server.accounts.endSessions();
  await signIn(DEMO_LOGIN.email, DEMO_LOGIN.password);
};
const replacePassword = () => changePassword(DEMO_LOGIN.password, 'another-password');

test.each([
  ['another sign-in', signInAgain, null],
  ['a new password', replacePassword, 'space-home'],
])('a 401 for the old token after %s does not end the session', async (_, renew, space) => {
  await selectSpace('space-home');
  const release = server.hold('bots/list');
  // Sent with the old token and held until the session has been renewed, so its 401 says nothing
  // about the new session.
  const late = listBots();
  await arrived('bots/list');
  await renew();
  release();
  await expect(late).rejects.toMatchObject({ status: 401 });
  expect(selectedSpaceId()).toBe(space);
  expect(await rpc('me')).toMatchObject({ email: DEMO_LOGIN.email });
  expect(onRejected).not.toHaveBeenCalled();
});

test.each([
  ['a sign-in', async () => saveSessionToken(await loadSessionToken()), 401],
  ['a new password', replacePassword, undefined],
])('the selected space is kept if a request begins during %s', async (_, renew, status) => {
  await selectSpace('space-home');
  const release = server.hold('bots/list');
  let call: Promise<unknown> | undefined;
  const unsubscribe = subscribeSessionGeneration(() => {
    // The generation may change more than once during a renewal; `??=` starts a request just for
    // the first change. The error becomes a value, so that a rejection before the `await` below is
    // not reported as unhandled.
    call ??= listBots().catch((error) => error);
  });
  await renew();
  unsubscribe();
  await arrived('bots/list');
  release();
  // `Object` allows reading `status` from whatever the call resolved to, even undefined. A
  // successful call has no status.
  expect(Object(await call).status).toBe(status);
  expect(selectedSpaceId()).toBe('space-home');
});

const sent = (procedure: string) => server.requests.filter(({ path }) => path === procedure);
/**
 * Sets a fixed value, so sending it twice has the same result as sending it once. That is what
 * allows a retry.
 */
const pinOtto = (options?: RpcOptions) =>
  rpc('bots/update', { botId: 'bot-otto', pinned: true }, options);

test.each<[string, Fault]>([
  ['a lost response', 'cutAfter'],
  ['a gateway error', { status: 502 }],
])('after %s, retries an idempotent request once in the same space', async (_, fault) => {
  const onReachable = jest.fn();
  const unsubscribe = subscribeServerReachable(onReachable);
  await selectSpace('space-home');
  server.failNext('bots/update', fault);
  const reply = pinOtto();
  await arrived('bots/update');
  // Selected while the first attempt is under way. The retry must not pick up the new space, or it
  // would change a bot there.
  await selectSpace('space-studio');
  expect(await reply).toMatchObject({ id: 'bot-otto', pinned: true });
  unsubscribe();
  // A failure that the retry makes up for is not reported, so the app does not briefly appear
  // offline.
  expect(onReachable).not.toHaveBeenCalled();
  const spaces = sent('bots/update').map(({ headers }) => headers['x-wemblet-space-id']);
  expect(spaces).toEqual(['space-home', 'space-home']);
});

test('retries only once', async () => {
  // Two faults for two attempts: a third attempt would succeed, and the call would not be
  // rejected.
  server.failNext('bots/update', 'cutBefore', 'cutAfter');
  await expect(pinOtto()).rejects.toThrow(OFFLINE);
  expect(sent('bots/update')).toHaveLength(2);
  expect(isServerReachable()).toBe(false);
});

test.each([
  ['bot-juno', true],
  ['bot-otto', false],
])(
  'after a newer value for %s, retries an older one for bot-otto: %s',
  async (botId, isRetried) => {
    server.failNext('bots/update', 'cutAfter');
    const release = server.hold('bots/update');
    const isPinned = pinOtto().then(
      () => true,
      () => false,
    );
    await arrived('bots/update');
    // Sent while the older request is still held. If it concerns the same bot, a retry of the
    // older one would overwrite the newer value; for another bot, the retry does not interfere.
    const newer = rpc('bots/update', { botId, pinned: false });
    release();
    await newer;
    expect(await isPinned).toBe(isRetried);
    expect(server.world.bots.get('bot-otto')?.pinned).toBe(isRetried);
  },
);

const leaving = new AbortController();
/**
 * A repeat after a lost response could leave two copies.
 */
const duplicateOtto = () => rpc('bots/duplicate', { botId: 'bot-otto' });
/**
 * `expectedBotIds` is the precondition. Once the first attempt has changed the members, a repeat
 * would no longer meet it.
 */
const setMembers = () =>
  rpc('groups/update', { groupId: 'group-launch', botIds: ['bot-otto'], expectedBotIds: [] });
/**
 * Each row has the reason, the procedure, its fault, the call and, if needed, what happens while
 * the response is held. Where the fault is 'cutAfter' and the call is `pinOtto`, a retry would
 * normally follow, so what happens meanwhile is what prevents it.
 */
const unretried: [string, string, Fault, () => Promise<unknown>, (() => unknown)?][] = [
  ['it was refused', 'bots/update', { status: 409 }, pinOtto],
  ['it would take effect twice', 'bots/duplicate', 'cutAfter', duplicateOtto],
  ['it has a precondition', 'groups/update', 'cutAfter', setMembers],
  [
    'it was cancelled',
    'bots/update',
    'cutAfter',
    () => pinOtto({ signal: leaving.signal }),
    () => leaving.abort(new Error('No longer wanted')),
  ],
  ['another session has begun', 'bots/update', 'cutAfter', pinOtto, signInAgain],
  [
    'the app has moved to another server',
    'bots/update',
    'cutAfter',
    pinOtto,
    () => saveApiBase('https://other.example'),
  ],
];
test.each(unretried)('does not retry a request if %s', async (...story) => {
  const [, procedure, fault, call, meanwhile] = story;
  // Counts requests at `fetch`, which still runs. A retry sent to another server would not appear
  // in `server.requests`.
  const fetched = jest.spyOn(globalThis, 'fetch');
  server.failNext(procedure, fault);
  const release = server.hold(procedure);
  const outcome = call().catch((error) => error);
  await arrived(procedure);
  // Has to finish before the release, so that the change is in place when the request fails and
  // the retry is decided.
  await meanwhile?.();
  release();
  expect(await outcome).toBeInstanceOf(Error);
  const requests = fetched.mock.calls.filter(([address]) => String(address).endsWith(procedure));
  expect(requests).toHaveLength(1);
  fetched.mockRestore();
});
