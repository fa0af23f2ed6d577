/*
 * Probes typed addresses and sends requests through a fake `send`, then checks both the request it
 * received and the result. The probe tests show which replies count as a wrong server and which as
 * no answer. The last test stores custom headers and checks which URLs receive them.
 */
import { startApp } from './testing/appStarts';

const HOME = 'https://home.example:8443';
const gate = { 'X-Gate': 'key' };

const reply =
  (body: string, status = 200) =>
  async () =>
    new Response(body, { status });
const noServer = 'That URL did not look like a Wemblix server';
const noAnswer = 'Could not reach that server';

// Both error texts depend on where the probe fails. HTML causes a `SyntaxError`, which
// `reportsHealth` turns into false. The large body has 65,536 letters plus two quotes, so 65,538
// bytes against a limit of 65,536; that error is rethrown and ends up as no answer.
test.each([
  ['a healthy server', reply('{"json":{"ok":true}}'), null],
  ['an unhealthy server', reply('{"json":{"ok":false}}'), noServer],
  ['an error response', reply('{"json":{"ok":true},"error":"no"}'), noServer],
  ['a website', reply('<html>'), noServer],
  ['status 404', reply('{"json":{"ok":true}}', 404), noServer],
  ['a response that is too large', reply(`"${'a'.repeat(65_536)}"`), noAnswer],
  ['a network error', () => Promise.reject(new TypeError('Network request failed')), noAnswer],
])('probes a typed address: %s', async (_, answer, error) => {
  const { probeApiBase } = startApp(new Map());
  const send = jest.fn<Promise<Response>, [string | URL, RequestInit?]>(answer);
  expect(await probeApiBase(' home.example:8443/path ', send, gate)).toEqual(
    error ? { ok: false, error } : { ok: true, url: HOME },
  );
  const [url, init] = send.mock.calls[0]!;
  expect(url).toBe(`${HOME}/rpc/health`);
  expect(init).toMatchObject({ method: 'POST', body: '{"json":{}}', redirect: 'error' });
  expect(Object.fromEntries(new Headers(init?.headers))).toEqual({
    'x-gate': 'key',
    'content-type': 'application/json',
    origin: 'wemblet://',
  });
});

test('times out after eight seconds', async () => {
  jest.useFakeTimers();
  const { probeApiBase } = startApp(new Map());
  // `probeApiBase` calls `send` before it first awaits anything, so the deadline and this abort
  // listener exist when the clock moves. The fake timers must be installed earlier for the same
  // reason.
  const probe = probeApiBase(HOME, (_, init) => {
    return new Promise((_resolve, reject) => {
      init!.signal!.addEventListener('abort', () => reject(init!.signal!.reason));
    });
  });
  jest.advanceTimersByTime(8000);
  expect(await probe).toEqual({ ok: false, error: noAnswer });
  jest.useRealTimers();
});

test('sends custom headers only to their own server, and never follows redirects with them', async () => {
  const app = startApp(new Map());
  await app.saveApiBase(HOME, gate);
  const sent = async (url: string, apiBase = HOME) => {
    const send = jest.fn(reply(''));
    await app.fetchServer(
      url,
      { headers: { 'x-gate': 'mine', accept: 'text/html' } },
      apiBase,
      send,
    );
    const [, init] = send.mock.calls[0] as unknown as [string, RequestInit];
    return [new Headers(init.headers).get('x-gate'), init.redirect];
  };
  // The stored header replaces the request's own `x-gate`, since `fetchServer` sets it last.
  expect(await sent(`${HOME}/rpc/me`)).toEqual(['key', 'error']);
  // These differ from the server in port, in scheme, and in not being a URL at all. Without an
  // equal origin, the request keeps its own header and redirect mode.
  const elsewhere = ['https://home.example/rpc/me', 'http://home.example:8443/', 'not a url'];
  for (const url of elsewhere) expect(await sent(url)).toEqual(['mine', undefined]);
  // A request to a server other than the current one.
  expect(await sent('https://wemblix.example/rpc/me', 'https://wemblix.example')).toEqual([
    'mine',
    undefined,
  ]);
  for (const [name, value] of [
    ['Origin', 'x'],
    ['x-wemblet-space-id', 's'],
    ['X-Gate', 'a\nb'],
  ] as const) {
    expect(await app.saveApiBase(HOME, { [name]: value })).toMatchObject({ ok: false });
  }
  // The three refused saves must leave the earlier headers in use.
  expect(app.serverHeaders(HOME)).toEqual(gate);
  // Headers are kept by address, so the default server can have them too.
  await app.saveApiBase(app.defaultApiBase(), gate);
  expect(app.serverHeaders(app.defaultApiBase())).toEqual(gate);
});
