/*
 * Tests two things through hand-controlled answers: a probe of a server's model list, and the
 * polling loop that waits for a sign-in. The probe test collects published states and answers
 * requests out of order. The sign-in tests run on fake timers, so the long timeout passes at once.
 */
import { createModelProbe, type ModelProbeState, waitForModelOAuthCompletion } from '.';

test('only the latest probe of a server publishes its result', async () => {
  const states: ModelProbeState[] = [];
  const probe = createModelProbe((state) => states.push(state));
  const onSuccess = jest.fn();
  const answers: ((models: string[]) => void)[] = [];
  const look = (baseUrl: string) =>
    probe.probe({
      baseUrl,
      apiKey: ' ',
      // The promise stays open until the test calls the stored function, so `answers[0]` belongs
      // to the first probe and `answers[1]` to the second.
      request: () => new Promise((resolve) => answers.push((models) => resolve({ models }))),
      onSuccess,
      onError: jest.fn(),
    });
  // A blank address returns before anything is published or requested.
  await look('  ');
  expect(states).toEqual([]);

  const first = look('http://first');
  probe.reset();
  const second = look(' http://second ');
  // The newer probe is answered first, so the late old answer would overwrite its result if it
  // were still accepted.
  answers[1]?.(['new']);
  answers[0]?.(['old']);
  await Promise.all([first, second]);
  expect(states.at(-1)).toEqual({ models: ['new'], baseUrl: 'http://second', probing: false });
  expect(onSuccess).toHaveBeenCalledTimes(1);
});

describe('waiting for a sign-in', () => {
  beforeEach(() => jest.useFakeTimers());
  afterEach(() => jest.useRealTimers());
  // The first poll rejects with a network error and later ones report pending, so reaching a
  // second poll shows that such an error doesn't end the wait.
  const pending = () =>
    jest
      .fn(async () => ({ status: 'pending' }) as const)
      .mockRejectedValueOnce(new TypeError('Network request failed'));

  test('times out after 180 requests at intervals of five seconds', async () => {
    const poll = pending();
    const outcome = waitForModelOAuthCompletion(poll).catch(({ message }: Error) => message);
    // The first poll runs at 0 ms, so number 180 is due at 179 * 5000 = 895,000 ms; one
    // millisecond earlier there are 179.
    await jest.advanceTimersByTimeAsync(179 * 5000 - 1);
    expect(poll).toHaveBeenCalledTimes(179);
    await jest.advanceTimersByTimeAsync(1);
    expect(poll).toHaveBeenCalledTimes(180);
    expect(await outcome).toBe('Sign-in timed out. Try again.');
  });

  test('stops immediately when it is canceled', async () => {
    const attempt = new AbortController();
    const poll = pending();
    const outcome = waitForModelOAuthCompletion(poll, { signal: attempt.signal }).catch(
      (reason) => reason,
    );
    await jest.advanceTimersByTimeAsync(1000);
    attempt.abort('left');
    expect(await outcome).toBe('left');
    expect(poll).toHaveBeenCalledTimes(1);
  });
});
