/*
 * Checks that polling for the server's return skips callbacks added too recently for their error
 * to be read.
 */
import { awaitServer } from './serverReturn';

jest.mock('./procedureCall', () => ({ rpc: async () => ({ ok: true }) }));
jest.useFakeTimers();

test('keeps a new error visible for a while', async () => {
  const [first, last] = [jest.fn(), jest.fn()];
  const stopFirst = awaitServer(first);
  await jest.advanceTimersByTimeAsync(4900);
  const stopLast = awaitServer(last);
  // At 5000 ms, `last` is 100 ms old, less than the required 2500.
  await jest.advanceTimersByTimeAsync(200);
  expect(first).toHaveBeenCalledTimes(1);
  expect(last).not.toHaveBeenCalled();
  await jest.advanceTimersByTimeAsync(5000);
  expect(last).toHaveBeenCalledTimes(1);
  stopFirst();
  stopLast();
});
