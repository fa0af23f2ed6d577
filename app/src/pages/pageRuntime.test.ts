/** @jest-environment node */
import { saveServerHeaders } from '../session/serverHeaders';
import { loadPageRuntime } from './pageRuntime';

const SERVER = 'https://server.example';
const send = jest.fn<Promise<Response>, [input: string | URL, init?: RequestInit]>();
/**
 * Requests go to the mock instead of the network.
 */
const load = () => loadPageRuntime(SERVER, send);
/**
 * `Headers` makes the lookup independent of case and of the form in which the headers were passed.
 */
const lastHeaders = () => new Headers(send.mock.lastCall![1]?.headers);

test('shares pending requests, and uses the cached script if it has not changed', async () => {
  await saveServerHeaders(SERVER, { 'x-gateway': 'open' });
  // With no script in the cache, a 304 gives nothing to reuse and has to be an error.
  send.mockResolvedValueOnce(new Response(null, { status: 304 }));
  await expect(load()).rejects.toThrow('Page runtime returned 304');

  send.mockResolvedValueOnce(new Response('first', { headers: { etag: '"1"' } }));
  expect(await Promise.all([load(), load()])).toEqual(['first', 'first']);
  // One request is the failed one above. The two parallel loads share the other.
  expect(send).toHaveBeenCalledTimes(2);
  expect(lastHeaders().get('x-gateway')).toBe('open');
  expect(lastHeaders().has('if-none-match')).toBe(false);

  // Now the stored tag is sent along, and the empty 304 response yields the cached script.
  send.mockResolvedValueOnce(new Response(null, { status: 304 }));
  expect(await load()).toBe('first');
  expect(lastHeaders().get('if-none-match')).toBe('"1"');

  // A server error is reported even though a script is cached.
  send.mockResolvedValueOnce(new Response('', { status: 500 }));
  await expect(load()).rejects.toThrow('Page runtime returned 500');
});

test('sends a new request after a timeout', async () => {
  jest.useFakeTimers();
  send.mockImplementationOnce(
    (_input, init) =>
      new Promise((_resolve, reject) => {
        // The request ends only when its signal is aborted, as with a server that never answers.
        init!.signal!.addEventListener('abort', () => reject(init!.signal!.reason));
      }),
  );
  // Attached before the clock moves, so the rejection is already handled when it comes.
  const waiting = expect(load()).rejects.toThrow('Request timed out');
  jest.advanceTimersByTime(60_000);
  await waiting;
  // The timed-out request must no longer count as pending, or this load would share its failure.
  send.mockResolvedValueOnce(new Response('back'));
  expect(await load()).toBe('back');
});
