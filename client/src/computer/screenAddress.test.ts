/*
 * Exercises the handling of screen URLs: rewriting them for the device, identifying a stream
 * without its secret, reading the expiry time, and choosing between a loaded and a newer URL. Most
 * addresses come from `screenOf`, whose path has the shape that the expiry and stream parsing
 * expect. Current time, requests and delays are passed in as arguments, so no test waits or
 * depends on the real clock.
 */
import {
  embeddableScreenUrl,
  fromScreenPage,
  readScreenUrl,
  retainScreenSource,
  SCREEN_URL_REPLACE_WINDOW_MS,
  screenCapabilityExpiresAt,
  screenPageState,
  screenPageStatus,
  screenStreamKey,
} from './screenAddress';

const screenOf = (kind: string, capability: string) =>
  `https://api.example/novnc/session/${kind}/${capability}/vnc.html?a=1#x`;

// With an HTTPS API, a proxied page moves to the API's origin, and the path "/base" is dropped. A
// loopback host becomes the API's host but keeps its port, 6080. In the fourth row that yields
// plain HTTP on a public host, hence undefined.
test.each([
  // A server behind HTTPS returns its internal address.
  [
    'http://10.0.0.5:6080/novnc/session/view/1.a/?q=1#f',
    'https://api.example/base',
    'https://api.example/novnc/session/view/1.a/?q=1#f',
  ],
  [
    'http://10.0.0.5:6080/novnc/session/view/1.a/',
    'http://api.example',
    'http://10.0.0.5:6080/novnc/session/view/1.a/',
  ],
  ['http://127.0.0.1:6080/vnc', 'http://192.168.1.4:3000', 'http://192.168.1.4:6080/vnc'],
  ['http://127.0.0.1:6080/vnc', 'https://api.example', undefined],
  ['https://screens.example/vnc', 'http://localhost:3000', 'https://screens.example/vnc'],
  ['javascript:alert(1)', 'https://api.example', undefined],
  ['https://screens.example/vnc', 'nonsense', undefined],
  [undefined, 'https://api.example', undefined],
])('the URL %s from the server %s is loaded as %s', (address, apiBase, expected) => {
  expect(embeddableScreenUrl(address, apiBase)).toBe(expected);
});

test('the key of a stream ignores its secret, but not whether it allows control', () => {
  const first = screenStreamKey(screenOf('view', '1.a'));
  expect(screenStreamKey(screenOf('view', '2.b'))).toBe(first);
  expect(screenStreamKey(screenOf('control', '1.a'))).not.toBe(first);
  // Outside the proxied path, `view_only` is the one query parameter kept, because it changes what
  // the stream allows.
  expect(screenStreamKey('https://s.example/vnc?view_only=1&token=x')).toBe(
    'https://s.example/vnc?view_only=1',
  );
});

// Twenty nines exceed the safe integer range, so that URL counts as having no expiry time, like
// one without digits.
test.each([
  ['1790000000000.token', 1790000000000],
  ['token', undefined],
  ['99999999999999999999.token', undefined],
])('the capability %s expires at %s', (capability, end) => {
  expect(screenCapabilityExpiresAt(screenOf('view', capability))).toBe(end);
});

test('a working page is replaced only shortly before it expires', () => {
  const now = 1_790_000_000_000;
  const loadedUntil = (left: number) => screenOf('view', `${now + left}.a`);
  const next = screenOf('view', `${now + 3_600_000}.b`);
  // The window is inclusive: exactly 900,000 ms left replaces the page, one millisecond more keeps
  // it.
  const nearEnd = loadedUntil(SCREEN_URL_REPLACE_WINDOW_MS);
  expect(retainScreenSource(nearEnd, next, now)).toBe(next);
  const fresh = loadedUntil(SCREEN_URL_REPLACE_WINDOW_MS + 1);
  expect(retainScreenSource(fresh, next, now)).toBe(fresh);
  expect(retainScreenSource(next, nearEnd, now)).toBe(next);
  // A different kind of stream is taken at once, even though this URL expires sooner than the
  // loaded one.
  const control = screenOf('control', `${now + 1}.c`);
  expect(retainScreenSource(fresh, control, now)).toBe(control);
});

test.each([
  ['{"wembletScreen":"connected"}', 'connected'],
  ['{"wembletScreen":"connected","more":1}', undefined],
  ['{"wembletScreen":"hacked"}', undefined],
  ['["connected"]', undefined],
  ['connected', undefined],
])('the message %s reports the state %s', (message, state) => {
  expect(screenPageState(message)).toBe(state);
});

test('only messages of the page are accepted; a sandboxed page is identified by the last load', () => {
  const source = screenOf('view', '1.a');
  expect(fromScreenPage('https://api.example/other', source, undefined)).toBe(true);
  expect(fromScreenPage('https://evil.example', source, source)).toBe(false);
  expect(fromScreenPage('null', source, source)).toBe(true);
  expect(fromScreenPage('null', source, 'https://evil.example/')).toBe(false);
  // The last load matches, but the path is not under the proxied prefix, so the origin "null" is
  // refused.
  expect(fromScreenPage('null', 'https://api.example/vnc', 'https://api.example/vnc')).toBe(false);
});

test('the screen URL is requested again after temporary errors only', async () => {
  const busy = Object.assign(new Error('Busy'), { status: 503 });
  const read = jest.fn();
  const reading = (attempts: number) =>
    readScreenUrl(read, { attempts, sleep: async () => undefined });
  // Two failures use up two of three attempts; the third reads a null URL, which gives undefined
  // instead of an error.
  read.mockRejectedValueOnce(busy).mockRejectedValueOnce(busy).mockResolvedValue({ url: null });
  await expect(reading(3)).resolves.toBeUndefined();
  // Zero attempts still read once, which makes four calls in total.
  await expect(reading(0)).resolves.toBeUndefined();
  expect(read).toHaveBeenCalledTimes(4);
  read.mockReset().mockRejectedValue(Object.assign(new Error('Gone'), { status: 404 }));
  await expect(reading(5)).rejects.toThrow('Gone');
  expect(read).toHaveBeenCalledTimes(1);
});

// The fragment is removed before the comparison, so the first URL matches. An empty response URL
// skips the comparison and keeps its status.
test.each([
  [{ url: 'https://a.example/p', status: 200 }, 200],
  [{ url: '', status: 503 }, 503],
  [{ url: 'https://a.example/sign-in', status: 200 }, 0],
  [{ url: '', status: 0, type: 'opaqueredirect' }, 0],
])('a page with the response %j has the status %s', async (answer, status) => {
  const request = async () => answer as Response;
  expect(await screenPageStatus('https://a.example/p#desktop', request)).toBe(status);
});
