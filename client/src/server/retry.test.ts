/*
 * Covers the timing and cancellation helpers behind requests and event streams, then the reading
 * of size-limited response bodies. Tests that wait run on fake timers and advance the clock
 * themselves, which makes exact times checkable. Abort reasons are compared by value throughout,
 * since callers get the reason itself as the error or as the signal's reason.
 */
import { readBoundedJsonResponse, readJsonObjectWithin } from './boundedBody';
import { keepOpen } from './keepOpen';
import {
  abortableDelay,
  anySignal,
  isRetryableError,
  parseRetryAfter,
  requestDeadline,
  retryDelayMs,
  withAbort,
} from './retry';

describe('with fake timers', () => {
  beforeEach(() => jest.useFakeTimers());
  afterEach(() => {
    // A pending timer here means that a helper left one behind after it was done. The count has to
    // be taken before real timers return.
    expect(jest.getTimerCount()).toBe(0);
    jest.useRealTimers();
  });

  test('a deadline aborts with a TimeoutError, or together with its parent', async () => {
    const parent = new AbortController();
    const timed = requestDeadline(8000, 'Request timed out', parent.signal);
    const cancelled = requestDeadline(9000, 'late', parent.signal);
    const ended = requestDeadline(10, 'late', parent.signal);
    // Disposing aborts at once with an AbortError, long before the 10 ms are over, so the end of a
    // request can be told from a timeout.
    ended.dispose();
    expect(ended.signal.reason).toMatchObject({ name: 'AbortError' });
    await jest.advanceTimersByTimeAsync(7999);
    expect(timed.signal.aborted).toBe(false);
    await jest.advanceTimersByTimeAsync(1);
    expect(timed.signal.reason).toMatchObject({
      name: 'TimeoutError',
      message: 'Request timed out',
    });
    parent.abort('gone');
    expect(cancelled.signal.reason).toBe('gone');
    // A parent that has already aborted passes on its reason immediately, without the clock
    // moving.
    expect(requestDeadline(10, 'late', parent.signal).signal.reason).toBe('gone');
  });

  test('an event resets the backoff of a stream', async () => {
    const controller = new AbortController();
    const opened: number[] = [];
    // Indexed by attempt: the third one brings an event before it fails.
    const bringsEvent = [false, false, true, false];
    const start = Date.now();
    const open = async (noteEvent: () => void) => {
      opened.push(Date.now() - start);
      if (bringsEvent[opened.length - 1]) noteEvent();
      // The fifth attempt fails with a status that isn't retried, which ends the loop. Otherwise
      // it would go on reopening and leave a timer pending.
      if (opened.length > bringsEvent.length) throw Object.assign(new Error(), { status: 404 });
      throw new Error('Connection lost');
    };
    void keepOpen(open, controller.signal);
    await jest.advanceTimersByTimeAsync(60_000);
    // The pauses are 250 and 500 ms, then 250 again because the event at 750 reset the backoff,
    // then 500. Without the reset, the fourth attempt would come at 1750.
    expect(opened).toEqual([0, 250, 750, 1000, 1500]);
  });

  test('a delay ends early when its signal aborts', async () => {
    const controller = new AbortController();
    const delay = abortableDelay(60_000, controller.signal);
    controller.abort();
    // The delay resolves on abort instead of rejecting, so callers must check the signal
    // themselves. The clock stands still here: a delay that ignored the signal would hang the
    // test.
    await delay;
    await abortableDelay(60_000, controller.signal);
    const whole = abortableDelay(10);
    await jest.advanceTimersByTimeAsync(10);
    await whole;
  });
});

test('an abort wins over a promise that settles later', async () => {
  const controller = new AbortController();
  // Settles in a later turn of the event loop, after the abort below.
  const late = new Promise((resolve) => setImmediate(resolve));
  const result = withAbort(late, controller.signal);
  controller.abort('stopped');
  await expect(result).rejects.toBe('stopped');
  // The signal has already aborted, so its reason replaces even the promise's own error.
  await expect(withAbort(Promise.reject(new Error('x')), controller.signal)).rejects.toBe(
    'stopped',
  );
  await expect(withAbort(Promise.resolve(1), new AbortController().signal)).resolves.toBe(1);
});

test('uses the reason of the first signal that aborts', () => {
  const [first, second] = [new AbortController(), new AbortController()];
  const any = anySignal([first.signal, second.signal]);
  // The order of the aborts decides, not the order in the list, and the later abort must not
  // replace the reason.
  second.abort('second');
  first.abort('first');
  expect(any.reason).toBe('second');
  expect(anySignal([new AbortController().signal, first.signal]).reason).toBe('first');
});

// Of the 4xx statuses, 408 and 429 are retried although mayHaveArrived counts them as refused: the
// two functions answer different questions. A failure without a status is retried too.
test.each([
  [undefined, true],
  [302, true],
  [404, false],
  [408, true],
  [429, true],
  [503, true],
])('a failure of status %p is retried: %p', (status, retried) => {
  expect(isRetryableError({ status })).toBe(retried);
});

test.each([
  ['0', 0],
  [' 30 ', 30_000],
  ['600', 300_000],
  ['Thu, 01 Jan 1970 00:00:10 GMT', 5000],
  ['Thu, 01 Jan 1970 00:00:01 GMT', 0],
  ['soon', undefined],
  ['', undefined],
  ['9'.repeat(400), undefined],
])('parses "retry-after: %s" as %p ms', (header, delay) => {
  // The second argument is the current time in milliseconds. A date 10 s after the epoch is thus
  // 10,000 - 5000 = 5000 ms away, and one at 1 s is past and gives 0. Seconds are capped at
  // 300,000 ms, but 400 nines overflow to Infinity and count as invalid.
  expect(parseRetryAfter(header, 5000)).toBe(delay);
});

test('the server can lengthen a delay, never shorten it', () => {
  const delays = [1000, 120_000, 900_000, -1, Number.NaN].map((retryAfterMs) =>
    retryDelayMs({ retryAfterMs }, 5000),
  );
  // The backoff of 5000 ms is the lower bound and 300,000 ms the upper one. Negative and NaN
  // values fall back to the backoff.
  expect(delays).toEqual([5000, 120_000, 300_000, 5000, 5000]);
});

describe('bounded bodies', () => {
  const streamed = (...chunks: string[]) => {
    const cancel = jest.fn();
    const queue = chunks.map((chunk) => new TextEncoder().encode(chunk));
    const body = new ReadableStream<Uint8Array>({
      // Hands out one chunk per pull and closes only when asked for more after the last one.
      pull(controller) {
        const chunk = queue.shift();
        if (chunk) controller.enqueue(chunk);
        else controller.close();
      },
      cancel,
    });
    return { response: new Response(body), cancel };
  };

  test('are read up to the limit and canceled beyond it', async () => {
    // The chunks have 4 + 2 = 6 bytes but only 5 characters, so counting characters would wrongly
    // let the body pass the limit of 5 below.
    await expect(readBoundedJsonResponse(streamed('["é', '"]').response, 6)).resolves.toEqual([
      'é',
    ]);
    // The extra chunks keep the source open when the limit is exceeded. Canceling a stream that
    // has already closed wouldn't call its cancel callback.
    const { response, cancel } = streamed('["é', '"]', ' ', ' ');
    await expect(readBoundedJsonResponse(response, 5)).rejects.toThrow(
      'Response body exceeds 5 bytes',
    );
    expect(cancel).toHaveBeenCalled();
  });

  test('are rejected unread if the declared length exceeds the limit', async () => {
    // The body itself has only two bytes, so the header alone must cause the rejection.
    const response = new Response('{}', { headers: { 'content-length': '9' } });
    await expect(readBoundedJsonResponse(response, 8)).rejects.toThrow('exceeds 8 bytes');
    // Canceling a body also marks it as used, which shows that it wasn't simply left open.
    expect(response.bodyUsed).toBe(true);
  });

  test('reject with a SyntaxError if they are invalid or missing', async () => {
    await expect(readBoundedJsonResponse(new Response('<html>'), 99)).rejects.toThrow(SyntaxError);
    await expect(readBoundedJsonResponse(new Response(null), 99)).rejects.toThrow(SyntaxError);
    // Unlike the function above, this one turns invalid JSON into an empty object, so callers
    // can't detect a broken body by catching an error.
    await expect(readJsonObjectWithin(new Response('[broken'), { maxBytes: 99 })).resolves.toEqual(
      {},
    );
  });

  test('reject when the signal aborts', async () => {
    const cancel = jest.fn();
    // This stream never delivers a chunk or closes, so only the abort can end the read. The reason
    // has to reach the source as well.
    const response = new Response(new ReadableStream({ cancel }));
    const controller = new AbortController();
    const reading = readBoundedJsonResponse(response, 99, controller.signal);
    controller.abort('stopped');
    await expect(reading).rejects.toBe('stopped');
    expect(cancel).toHaveBeenCalledWith('stopped');
  });
});
