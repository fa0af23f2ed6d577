/*
 * Checks when a dropped screen may reconnect, how the probe URL is built, and how polling for the
 * page ends. Fake timers also drive `Date.now`, so the deadline and the pauses between probes
 * advance together.
 */
import {
  createScreenReconnect,
  SCREEN_RECONNECT_EVERY_MS,
  SCREEN_RECONNECT_WAIT_MS,
  screenProbeUrl,
  waitForScreenPage,
} from './screenReconnect';

beforeEach(() => void jest.useFakeTimers());
afterEach(() => void jest.useRealTimers());

test('a screen reconnects only after it was connected, and not repeatedly', () => {
  const screen = createScreenReconnect();
  expect(screen.report('failed', 0)).toBe('error');
  const drop = (now: number) => {
    screen.loaded();
    expect(screen.report('connected', now)).toBe('none');
    return screen.report('disconnected', now);
  };
  expect(drop(1000)).toBe('reconnect');
  // At 29,999 ms after the first reconnect this is an error. It does not move the stored time, so
  // the next drop, at 30,000 ms, reconnects.
  expect(drop(1000 + SCREEN_RECONNECT_EVERY_MS - 1)).toBe('error');
  expect(drop(1000 + SCREEN_RECONNECT_EVERY_MS)).toBe('reconnect');
});

test.each([
  ['https://a/p', 'https://a/p?wemblet_probe=1'],
  ['https://a/p?b=1#c', 'https://a/p?b=1&wemblet_probe=1#c'],
])('the probe of %s is %s', (address, probe) => {
  expect(screenProbeUrl(address)).toBe(probe);
});

// Probes run at 0, 1,000 and so on up to 14,000 ms, which makes 15. Then no more than one pause is
// left, so waiting ends.
test.each([
  [[undefined, 502, 503, 204], 'ready', 4],
  [[503, 0, 200], 'refused', 2],
  [[404], 'refused', 1],
  [Array(99).fill(503), 'timeout', 15],
])('a page with the responses %j is %s', async (answers, outcome, asked) => {
  const left = [...answers];
  const probe = jest.fn(async () => left.shift());
  const waiting = waitForScreenPage(probe);
  await jest.advanceTimersByTimeAsync(SCREEN_RECONNECT_WAIT_MS);
  expect(await waiting).toBe(outcome);
  expect(probe).toHaveBeenCalledTimes(asked);
});

test('a probe without a response is aborted', async () => {
  const signals: AbortSignal[] = [];
  const probe = (signal: AbortSignal) => {
    signals.push(signal);
    // This promise never settles, so only the time limit or the caller's abort can end the wait;
    // both must abort the probe's own signal.
    return new Promise<number>(() => {});
  };
  const late = waitForScreenPage(probe);
  const leaving = new AbortController();
  const left = waitForScreenPage(probe, { signal: leaving.signal });
  leaving.abort();
  expect(await left).toBe('cancelled');
  await jest.advanceTimersByTimeAsync(SCREEN_RECONNECT_WAIT_MS);
  expect(await late).toBe('timeout');
  expect(signals.map(({ aborted }) => aborted)).toEqual([true, true]);
});
