/** @jest-environment node */
import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { serverNow } from '@wemblix/client/state';

import { saveApiBase } from '../session/changeServer';
import { clearSessionToken, loadSessionToken, saveSessionToken } from '../session/sessionToken';
import { subscribeIncomingCallEvents, subscribeThread } from './eventStream';
import { isServerReachable } from './reachability';
import './testing/realServer';

/**
 * Looked up at each request, so a test can change the server's behavior without restarting it.
 */
let answer: (response: ServerResponse) => unknown;
const http = createServer((_request, response) => answer(response));
beforeAll(async () => {
  // Port 0 lets the system choose a free port, which is known only once the server listens.
  await new Promise<void>((resolve) => http.listen(0, '127.0.0.1', resolve));
  await saveApiBase(`http://127.0.0.1:${(http.address() as AddressInfo).port}`);
  await saveSessionToken('token');
});
afterAll(() => {
  http.close();
  // `close` alone only stops new connections and would wait for the streams that the tests leave
  // open.
  http.closeAllConnections();
});
// Also runs after a failed test, so its fake timers cannot leak into the next one.
afterEach(() => void jest.useRealTimers());

/**
 * The blank line ends a frame; without it the event is incomplete.
 */
const frame = (event: object) => `data: ${JSON.stringify({ json: event })}\n\n`;
const event = (seq: number) =>
  frame({ type: 'thread.progress', threadId: 't', seq, payload: { text: 'Zoë' } });
const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/** Pauses between the parts, so that each arrives as a chunk of its own. */
const write = async (response: ServerResponse, ...parts: (string | Buffer)[]) => {
  for (const part of parts) {
    response.write(part);
    await pause(10);
  }
};
const bytes = Buffer.from(event(1) + event(2));
/**
 * "ë" takes two bytes in UTF-8 and `indexOf` finds the first, so the cut falls inside the
 * character. Decoding each chunk by itself would garble the text.
 */
const cut = bytes.indexOf('ë') + 1;

/**
 * Collects the sequence numbers and turns the end of the stream into a value: "ended" if it
 * resolves, otherwise the HTTP status of the error or "broke off". Events received before a
 * failure are kept.
 */
async function follow(onEvent = (_seq: number) => {}, signal = new AbortController().signal) {
  const events: number[] = [];
  const outcome = await subscribeThread(
    { botId: 'b' },
    0,
    ({ seq }) => {
      events.push(seq);
      onEvent(seq);
    },
    signal,
  ).then(
    () => 'ended',
    (error) => error.status ?? 'broke off',
  );
  return { events, outcome };
}

/**
 * Each case has a name, the server's behavior, the expected sequence numbers and the expected
 * outcome. The first holds back the very last newline, so the second frame is completed by a chunk
 * of one byte. The login page answers with status 200, yet its content type makes it count as a
 * 502.
 */
const streams: [string, (response: ServerResponse) => unknown, number[], string | number][] = [
  [
    'splits frames anywhere',
    (response) =>
      write(response, bytes.subarray(0, cut), bytes.subarray(cut, -1), '\n').then(() =>
        response.end(),
      ),
    [1, 2],
    'ended',
  ],
  [
    'breaks off within a frame',
    (response) => write(response, event(1), event(2).slice(0, 30)).then(() => response.destroy()),
    [1],
    'broke off',
  ],
  ['refuses the session', (response) => response.writeHead(401).end(), [], 401],
  ['is out of reach of its gateway', (response) => response.writeHead(503).end(), [], 503],
  [
    'is hidden by the login page of a network',
    (response) => response.setHeader('content-type', 'text/html').end('<h1>Welcome</h1>\n\n'),
    [],
    502,
  ],
];

test.each(streams)('handles a server that %s', async (_, serve, events, outcome) => {
  answer = serve;
  expect(await follow()).toEqual({ events, outcome });
  // A refused session or a broken stream still proves that the server answered. Only the gateway
  // statuses mark it as unreachable.
  expect(isServerReachable()).toBe(outcome !== 502 && outcome !== 503);
  // A 401 on the stream does not delete the stored token.
  expect(await loadSessionToken()).toBe('token');
});

test('ends a silent stream after a timeout, and an aborted one at once', async () => {
  // The fake clock also moves along with real time, since the connection to the local server is
  // real.
  jest.useFakeTimers({ advanceTimers: true });
  answer = (response) => response.write(event(1));
  const heard = jest.fn();
  const onEnd = jest.fn();
  const silent = follow(heard).finally(onEnd);
  // The event arrives over a real socket at an unknown moment, so the clock advances in small
  // steps until it is there.
  while (!heard.mock.calls.length) await jest.advanceTimersByTimeAsync(10);
  // The silence is measured from the last data: the stream survives 44 s and ends by 45 s. Having
  // delivered an event, it ends normally.
  await jest.advanceTimersByTimeAsync(44_000);
  expect(onEnd).not.toHaveBeenCalled();
  await jest.advanceTimersByTimeAsync(1_000);
  expect(await silent).toEqual({ events: [1], outcome: 'ended' });

  // This server never answers at all. The same time limit then rejects the call and marks the
  // server as unreachable.
  const asked = jest.fn();
  answer = asked;
  const unanswered = follow();
  while (!asked.mock.calls.length) await jest.advanceTimersByTimeAsync(10);
  await jest.advanceTimersByTimeAsync(45_000);
  expect(await unanswered).toEqual({ events: [], outcome: 'broke off' });
  expect(isServerReachable()).toBe(false);

  answer = (response) => response.write(event(1));
  const controller = new AbortController();
  // Aborts from within the event handler. The stream ends without advancing the clock, and an
  // abort is no error.
  const stopped = follow(() => controller.abort(), controller.signal);
  expect(await stopped).toEqual({ events: [1], outcome: 'ended' });
});

test('passes on incoming calls until the session ends', async () => {
  const incomingCall = { callId: 'call', reason: '', opening: '', expiresAt: '' };
  const call = { id: 'bot', spaceId: 'space', name: 'Zoë', color: '#fff', incomingCall };
  const heard: unknown[] = [];
  answer = async (response) => {
    // The calls expire by the server's clock.
    response.setHeader('date', new Date(0).toUTCString());
    // The first list has a numeric id, which is invalid, so the list is not passed on. An unknown
    // `avatarSet` costs the second call just that property. The empty list is passed on, as it
    // tells that no call is left.
    for (const calls of [[{ ...call, id: 5 }], [{ ...call, avatarSet: 'from-a-newer-server' }], []])
      await write(response, frame({ type: 'incoming.calls', payload: { calls } }));
    // The stream is still open when the token goes, so the list sent afterwards must be ignored.
    await clearSessionToken();
    await write(response, frame({ type: 'incoming.calls', payload: { calls: [] } }));
    response.end();
  };
  await subscribeIncomingCallEvents((calls) => heard.push(calls), new AbortController().signal);
  // Two of the four lists arrive: the call without its unknown `avatarSet`, and the empty list
  // sent before the session ended.
  expect(heard).toEqual([[call], []]);
  // The `date` header was set to the epoch, so the server's clock now reads less than a minute
  // after it.
  expect(serverNow()).toBeLessThan(60_000);
});
