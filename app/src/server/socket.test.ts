/*
 * Checks which headers a live socket is opened with, by replacing the global WebSocket with a mock
 * that records its constructor arguments. Custom headers are saved for one server, then sockets
 * are opened to that host twice and to a different host once.
 */
import { publishApiBase } from '../session/serverAddress';
import { saveServerHeaders } from '../session/serverHeaders';
import { defaultLiveSocket } from './socket';

test('sends request headers, correlation ids and custom gateway headers', async () => {
  const opened = jest.fn((..._) => ({}));
  globalThis.WebSocket = opened as never;
  publishApiBase('https://one.example');
  await saveServerHeaders('https://one.example', { 'x-gate': 'key' });
  // The repeated host shows that each connection gets its own request id; the other host shows
  // that custom headers stay with their server.
  for (const host of ['one', 'one', 'other'])
    defaultLiveSocket(`wss://${host}.example/api`, { authorization: 'Bearer a' });
  const [first, second, elsewhere] = opened.mock.calls.map(([, , { headers }]) => headers);
  expect(first).toEqual({
    'x-gate': 'key',
    authorization: 'Bearer a',
    'x-request-id': expect.any(String),
    traceparent: expect.stringMatching(/^00-[\da-f]{32}-[\da-f]{16}-01$/),
  });
  expect(second['x-request-id']).not.toBe(first['x-request-id']);
  expect(elsewhere).not.toHaveProperty('x-gate');
});
