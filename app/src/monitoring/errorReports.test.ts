/** @jest-environment node */
import type { CrashEvent } from './crashClient';
import type { MonitoringDevice } from './startupRecords';

// Each call of `launch` simulates a start of the app.
const KEY = '{"dsn":"https://key@reports.example/0"}';
const SERVER = 'https://a.example';
/**
 * The device's storage. It outlives a launch but not a test, so it carries a fatal error from one
 * launch to the next.
 */
let records: Map<string, string>;
let sent: { url: string; event: CrashEvent }[];
/**
 * Keyed by a part of the URL; `send` uses the first key that the address contains.
 */
let responses: Record<string, () => Response | Promise<Response>>;
/**
 * The handler installed by the latest launch. Calling it stands for an uncaught error.
 */
let uncaught: (error: unknown, isFatal?: boolean) => void;
const endApp = jest.fn();

// The crash library starts a timer on import.
jest.useFakeTimers({ advanceTimers: true });
afterAll(() => void jest.useRealTimers());

beforeEach(() => {
  jest.clearAllMocks();
  records = new Map();
  sent = [];
  responses = { config: () => new Response(KEY), envelope: () => new Response('{}') };
});

const send = async (url: string, init: RequestInit) => {
  const name = Object.keys(responses).find((part) => url.includes(part))!;
  // Awaited before recording, so a response that never settles leaves no entry in `sent`, whereas
  // one with status 503 does.
  const response = await responses[name]!();
  // The body has one JSON value per line: the envelope's header, the item's header, then the event
  // at index 2.
  if (name === 'envelope') sent.push({ url, event: JSON.parse(String(init.body).split('\n')[2]!) });
  return response;
};

/** Large stateless modules, shared by all launches to save time. */
const shared = ['@sentry/react-native', '@wemblix/client/server', 'expo-updates'].map(
  (name) => [name, jest.requireActual(name)] as const,
);

/**
 * Runs the monitoring modules with fresh state, as `generation`, `pending` and `isInstalled` live
 * at module level. `server` is the stored address, against which a saved error is checked.
 */
function launch({ server = SERVER } = {}) {
  let app!: typeof import('./errorReports') & typeof import('./earlyErrors');
  const device: MonitoringDevice = {
    store: {
      get: (name) => records.get(name) ?? null,
      set: (name, text) => records.set(name, text),
    },
    application: { id: 'com.example', version: '1.2', build: '34' },
    storedServer: () => server,
  };
  const ErrorUtils = {
    getGlobalHandler: () => endApp,
    setGlobalHandler: (handler: typeof uncaught) => {
      uncaught = handler;
    },
  };
  // Must exist before the installation below, which reads and replaces the global handler.
  Object.assign(globalThis, { ErrorUtils });
  jest.isolateModules(() => {
    for (const [name, module] of shared) jest.doMock(name, () => module);
    app = { ...require('./errorReports'), ...require('./earlyErrors') };
  });
  app.installMobileEarlyErrorReporting(device);
  return app;
}
/**
 * The asynchronous variant also lets promise callbacks run between timers.
 */
const advance = (ms = 50) => jest.advanceTimersByTimeAsync(ms);

test('reports a fatal error at the next launch if it could not be sent before', async () => {
  // The configuration never arrives, so no client starts and the flush has to run into its limit
  // of 2000 ms.
  responses.config = () => new Promise(() => {});
  void launch().configureMobileMonitoring(SERVER, {}, send);
  uncaught(new TypeError('Bearer abc is not a function'), true);
  // Ignored, because the app is already ending: neither stored nor passed on to `endApp`.
  uncaught(new Error('A consequence'), true);
  await advance(1999);
  expect(endApp).not.toHaveBeenCalled();
  await advance(1);
  expect(endApp.mock.calls).toEqual([[expect.any(TypeError), true]]);

  // The first attempt fails, the next launch retries it.
  for (const status of [503, 200]) {
    // After 503 the flush reports a failure and the record stays. After 200 it is cleared, so the
    // third launch below has nothing to send.
    responses = { config: () => new Response(KEY), envelope: () => new Response('', { status }) };
    await launch().configureMobileMonitoring(SERVER, {}, send);
  }
  await launch().configureMobileMonitoring(SERVER, {}, send);
  expect(sent).toHaveLength(2);
  expect(sent[1]).toMatchObject({
    url: expect.stringMatching(/^https:\/\/a.example\/api\/monitoring\/native\/mobile\/.*=key\b/),
    event: {
      level: 'fatal',
      release: 'com.example@1.2+34',
      tags: { operation: 'mobile.startup', 'startup.previous_launch': 'true' },
      exception: { values: [{ type: 'TypeError', value: 'Bearer [Redacted] is not a function' }] },
    },
  });
});

test('reports a fatal error with its build before the app terminates', async () => {
  const app = launch();
  uncaught(new Error('Crashed'), true);
  // Still the same launch: the held error is captured as soon as the client runs, and the promise
  // resolves after its flush.
  await app.configureMobileMonitoring(SERVER, {}, send);
  expect(sent[0]?.event).toMatchObject({
    level: 'fatal',
    release: 'com.example@1.2+34',
    dist: '34',
  });
});

test.each([
  ['another server', 'https://b.example', KEY],
  ['a server that accepts no reports', SERVER, '{}'],
])('does not report a stored fatal error to %s', async (_, server, configuration) => {
  launch();
  uncaught(new Error('Crashed'), true);
  // Lets the flush give up, which leaves the error stored.
  await advance(2000);
  responses.config = () => new Response(configuration);
  await launch({ server }).configureMobileMonitoring(server, {}, send);
  expect(sent).toEqual([]);
  responses.config = () => new Response(KEY);
  await launch().configureMobileMonitoring(SERVER, {}, send);
  // Another server's launch skips the record without deleting it, so the last launch still sends
  // it. A server without a key makes `configure` delete it, so nothing is left.
  expect(sent).toHaveLength(server === SERVER ? 0 : 1);
});

test('queues errors until the server is configured, and drops them when the server changes', async () => {
  const app = launch();
  // One more than the queue holds: No. 21 is dropped, and the first 20 are kept in order.
  for (let count = 1; count <= 21; count++)
    app.reportMobileError(new Error(`No. ${count}`), 'test');
  // A failed configuration leaves `isConfigured` false, so the second call with the same address
  // tries again and keeps the queue.
  responses.config = () => new Response('', { status: 500 });
  await app.configureMobileMonitoring(SERVER, {}, send);
  responses.config = () => new Response(KEY);
  await app.configureMobileMonitoring(SERVER, {}, send);
  // Without a fatal error, `configureMobileMonitoring` doesn't wait for the queued reports to be
  // sent.
  await advance();
  const texts = () => sent.map(({ event }) => event.exception?.values?.[0]?.value);
  expect(texts()).toEqual(Array.from({ length: 20 }, (_, index) => `No. ${index + 1}`));

  const timeout = Object.assign(new Error('Request timed out'), { name: 'TimeoutError' });
  app.reportMobileError(timeout, 'chat.open');
  // Dropped by `reportMobileError` itself, as a connection failure during `rpc.transport`.
  app.reportMobileError(new Error('fetch failed'), 'rpc.transport');
  app.reportMobileError(new Error('Broken'), 'chat.open', { 'request.id': '7' });
  await advance();
  expect(texts().slice(20)).toEqual(['Broken']);
  expect(sent[20]!.event.tags).toMatchObject({
    'request.id': '7',
    operation: 'chat.open',
    surface: 'mobile',
    'mobile.platform': 'android',
  });

  app.resetMobileMonitoring();
  // Reported after the reset but before the next configuration. The reset has cleared `key`, so
  // the new server counts as a continuation and the queue is kept.
  app.reportMobileError(new Error('From the next session'), 'test');
  await app.configureMobileMonitoring('https://b.example', {}, send);
  await advance();
  expect(texts().slice(21)).toEqual(['From the next session']);
  expect(sent.at(-1)!.url).toContain('https://b.example/');
});

test('a hanging report does not block reports to the next server', async () => {
  const app = launch();
  await app.configureMobileMonitoring(SERVER, {}, send);
  responses.envelope = () => new Promise(() => {});
  app.reportMobileError(new Error('Never sent'), 'test');
  await advance();
  app.resetMobileMonitoring();
  // Only affects later requests; the first report keeps waiting for its own promise.
  responses.envelope = () => new Response('{}');
  app.reportMobileError(new Error('Sent'), 'test');
  // Not awaited, since it first waits for the old client to close, which needs the clock to move
  // on.
  void app.configureMobileMonitoring('https://b.example', {}, send);
  // Longer than the 8000 ms after which the transport gives up on the hanging report and the old
  // client can close.
  await advance(10_000);
  expect(sent.map(({ event }) => event.exception?.values?.[0]?.value)).toEqual(['Sent']);
});
