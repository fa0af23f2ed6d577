/*
 * Runs the hook on a fake clock with a mocked loading function, whose number of calls shows how
 * many attempts were made. One test follows the retries from failure to success, the other ends
 * them in three ways, both between attempts and during one.
 */
import { act, renderHook } from '@testing-library/react-native';
import type { AuthCapabilities } from '@wemblix/schema/account';

import { passwordResetCapabilities } from '../server/signInRequests';
import { saveApiBase } from '../session/changeServer';
import { useSignInOptions } from './signInOptions';

jest.mock('../server/procedureCall', () => ({ rpc: async () => ({ ok: true }) }));
jest.mock('../server/signInRequests', () => ({ passwordResetCapabilities: jest.fn() }));
jest.mock('./passkeys', () => ({ passkeysAvailable: async () => false }));
const load = jest.mocked(passwordResetCapabilities);

const CAPABILITIES = { passwordAuth: true } as AuthCapabilities;
const offline = new Error('Could not reach the server');
/**
 * The async variant also lets promise callbacks run, so `pass(0)` completes the first attempt
 * without moving the clock.
 */
const pass = (ms: number) => act(() => jest.advanceTimersByTimeAsync(ms));

beforeEach(() => {
  jest.useFakeTimers();
  load.mockReset().mockRejectedValue(offline);
});

test('keeps the error until the server responds', async () => {
  const { result } = await renderHook(useSignInOptions);
  const states = [];
  for (const ms of [0, 5000, 5000, 60_000]) {
    // Two recorded states mean that two attempts have failed; the third succeeds, and the last 60
    // seconds must add no fourth.
    if (states.length === 2) load.mockResolvedValue(CAPABILITIES);
    await pass(ms);
    states.push([result.current.failed, load.mock.calls.length]);
  }
  expect(states).toEqual([
    [true, 1],
    [true, 2],
    [false, 3],
    [false, 3],
  ]);
  expect(result.current.capabilities).toBe(CAPABILITIES);
});

type Hook = Awaited<ReturnType<typeof renderHook<ReturnType<typeof useSignInOptions>, unknown>>>;
/**
 * Retrying and changing the server each start one new round, while unmounting starts none.
 */
const ends: [string, (hook: Hook) => unknown, laterLoads: number][] = [
  ['"Retry"', ({ result }) => result.current.retry(), 1],
  ['another server', () => saveApiBase('https://other.example'), 1],
  ['unmounting', ({ unmount }) => unmount(), 0],
];
test.each(ends)('%s ends the retries, also during an attempt', async (_, end, laterLoads) => {
  for (const isLoading of [false, true]) {
    const hook = await renderHook(useSignInOptions);
    await pass(0);
    // Does nothing unless an attempt is pending, so the call below fits both cases.
    let fail = (_error: Error) => {};
    if (isLoading) {
      load.mockReturnValueOnce(new Promise((_resolve, reject) => (fail = reject)));
      await pass(5000);
    }
    load.mockClear().mockResolvedValue(CAPABILITIES);
    await act(async () => end(hook));
    // The failure of the abandoned attempt arrives late and must not schedule another one.
    fail(offline);
    await pass(60_000);
    expect(load).toHaveBeenCalledTimes(laterLoads);
    await hook.unmount();
    // `beforeEach` doesn't run between the two passes of this loop.
    load.mockRejectedValue(offline);
  }
});
