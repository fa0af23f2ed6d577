/*
 * Tests the queues, the refresh coalescer and the promise cache by controlling when each call
 * ends. Most tests pass `heldCalls().call` as the async work, then settle the calls one by one,
 * oldest first, and check which calls were made. The serial queue tests use fake timers instead,
 * since they depend on elapsed time.
 */
import { createLatestQueue } from './latestQueue';
import { createKeyedPromiseCache } from './promiseCache';
import { createQueuedSave } from './queuedSave';
import { createRefreshCoalescer } from './refreshCoalescer';
import { createChatQueues, createSerialQueue } from './serialQueue';

function newPromise() {
  let resolve!: () => void;
  let reject!: (error: unknown) => void;
  const promise = new Promise<void>((onResolve, onReject) => {
    resolve = onResolve;
    reject = onReject;
  });
  return { promise, resolve, reject };
}

/** An async function whose calls stay pending until `finish` or `fail`, oldest first. */
function heldCalls() {
  const calls: unknown[] = [];
  const open: ReturnType<typeof newPromise>[] = [];
  // `setImmediate` fires after the pending promise callbacks, so the tested code has reacted by
  // the time `finish` or `fail` resolves.
  const flushPromises = () => new Promise((resolve) => setImmediate(resolve));
  return {
    calls,
    call: (value?: unknown): Promise<unknown> => {
      calls.push(value);
      const held = newPromise();
      open.push(held);
      return held.promise;
    },
    finish: () => {
      // Throws if no call is open, so a test also fails when an expected call was never made.
      open.shift()!.resolve();
      return flushPromises();
    },
    fail: (error: unknown) => {
      open.shift()!.reject(error);
      return flushPromises();
    },
    flushPromises,
  };
}

describe('serial queue', () => {
  beforeEach(() => jest.useFakeTimers());
  // The later tests need real timers, because `flushPromises` would hang on a faked
  // `setImmediate`.
  afterEach(() => jest.useRealTimers());

  test('waits for a hanging task only up to the cap, counted from its start', async () => {
    const started: string[] = [];
    const queue = createSerialQueue();
    const slow = newPromise();
    void queue(() => slow.promise);
    void queue(() => {
      started.push('second');
      return new Promise(() => {});
    });
    void queue(() => started.push('third'));
    await jest.advanceTimersByTimeAsync(200);
    slow.resolve();
    await jest.advanceTimersByTimeAsync(0);
    expect(started).toEqual(['second']);
    // The second task starts at 200 ms, so its cap ends at 10,200 ms. Counted from when it was
    // queued, the third would already have started at 10,000 ms.
    await jest.advanceTimersByTimeAsync(9_999);
    expect(started).toEqual(['second']);
    await jest.advanceTimersByTimeAsync(1);
    expect(started).toEqual(['second', 'third']);
    // Tasks that finish in time must not leave their cap timer behind.
    expect(jest.getTimerCount()).toBe(0);
  });

  test('tasks never overlap without a cap', async () => {
    const queue = createSerialQueue(Number.POSITIVE_INFINITY);
    const second = jest.fn();
    void queue(() => new Promise(() => {}));
    void queue(second);
    await jest.advanceTimersByTimeAsync(1e9);
    expect(second).not.toHaveBeenCalled();
  });

  test('each task settles by itself, and chats don’t wait for each other', async () => {
    const queue = createChatQueues();
    const hanging = queue('a', () => new Promise(() => {}));
    const failing = queue('b', () => Promise.reject(new Error('no')));
    await expect(failing).rejects.toThrow('no');
    await expect(queue('b', () => 2)).resolves.toBe(2);
    void hanging;
  });
});

describe('refresh coalescer', () => {
  test('combines requests during a refresh into one more refresh', async () => {
    const held = heldCalls();
    const { invalidate } = createRefreshCoalescer(held.call);
    const first = invalidate();
    // The refresh starts in a promise callback. Without this wait, the burst would be merged into
    // the first refresh, and there would be no second one.
    await held.flushPromises();
    const burst = [invalidate(), invalidate(), invalidate()];
    expect(new Set([first, ...burst]).size).toBe(1);
    // The failure is forgotten because the following refresh succeeds, so `first` resolves.
    await held.fail(new Error('overtaken'));
    expect(held.calls).toHaveLength(2);
    await held.finish();
    await first;
    expect(held.calls).toHaveLength(2);
  });

  test('rejects if the last refresh failed, and can refresh again', async () => {
    const held = heldCalls();
    const { invalidate, dispose } = createRefreshCoalescer(held.call);
    // The expectation is attached before the failure, so that the rejection is never unhandled.
    const failing = expect(invalidate()).rejects.toThrow('down');
    await held.flushPromises();
    await held.fail(new Error('down'));
    await failing;
    const next = invalidate();
    await held.flushPromises();
    void invalidate();
    // Drops the refresh that was just requested, but lets the running one finish. The later
    // `invalidate` resolves without a refresh, which leaves two calls.
    dispose();
    await held.finish();
    await next;
    await invalidate();
    expect(held.calls).toHaveLength(2);
  });
});

describe('queued save', () => {
  const start = () => {
    const held = heldCalls();
    const shown: string[] = [];
    const errors: unknown[] = [];
    const saving: boolean[] = [];
    const queue = createQueuedSave<string>('old', {
      save: held.call,
      onChange: (value) => shown.push(value),
      onError: (error) => errors.push(error),
      onSavingChange: (value) => saving.push(value),
    });
    return { held, shown, errors, saving, queue };
  };

  test('saves only the latest of the edits made during a save', async () => {
    const { held, shown, saving, queue } = start();
    for (const value of ['A', 'B', 'C']) queue.update(value);
    // Has no effect, because the save of A is still running.
    queue.reset('ignored');
    const flushed = queue.flush();
    await held.finish();
    await held.finish();
    await flushed;
    expect(held.calls).toEqual(['A', 'C']);
    expect(shown).toEqual(['A', 'B', 'C']);
    // C is already saved, so nothing is sent, but the saving state still changes to true and back.
    queue.update('C');
    expect(held.calls).toHaveLength(2);
    expect(saving).toEqual([true, false, true, false]);
  });

  test('rolls back a failed save, unless a newer edit supersedes it', async () => {
    const { held, shown, errors, queue } = start();
    queue.update('A');
    queue.update('B');
    // B was edited after this save began, so its error isn't reported and nothing is rolled back.
    // The failure of B then restores "old", the last saved value.
    await held.fail('overtaken');
    expect(errors).toEqual([]);
    await held.fail('refused');
    expect(held.calls).toEqual(['A', 'B']);
    expect(shown).toEqual(['A', 'B', 'old']);
    expect(errors).toEqual(['refused']);
    await expect(queue.flush()).rejects.toBe('refused');
    // A new edit clears the earlier failure, so the next `flush` resolves.
    queue.update('C');
    await held.finish();
    await queue.flush();
  });

  // Both cases end with the wanted value equal to the saved one. After a lost response the server
  // may hold A, so "old" is sent again; a status of 400 means that A was not stored, and one call
  // is enough.
  test.each([
    ['a lost response', new Error('offline'), ['A', 'old']],
    ['a rejected save', { status: 400 }, ['A']],
  ])('an edit that was undone during its save, and %s', async (_, failure, saves) => {
    const { held, errors, queue } = start();
    queue.update('A');
    queue.update('old');
    await held.fail(failure);
    if (saves.length > 1) await held.finish();
    await queue.flush();
    expect(held.calls).toEqual(saves);
    expect(errors).toEqual([]);
  });

  test('saves an edit that is made in onError', async () => {
    const held = heldCalls();
    const queue = createQueuedSave<string>('old', {
      save: held.call,
      onChange: () => {},
      // Runs while the queue still counts as saving, after the rollback. The running loop
      // therefore picks up "safe" instead of starting a second one.
      onError: () => queue.update('safe'),
    });
    queue.update('A');
    await held.fail('refused');
    await held.finish();
    await queue.flush();
    expect(held.calls).toEqual(['A', 'safe']);
  });
});

test('the latest queue sends the last value that differs for each key', async () => {
  const held = heldCalls();
  const send = createLatestQueue<boolean>();
  const done: string[] = [];
  const mark = (key: string, value: boolean) => send(key, value, held.call, () => done.push(key));
  const first = mark('a', true);
  // Resolves at once, as the running call for "a" takes over the value. The last value is true
  // again, which equals the one sent, so no second request follows.
  await mark('a', false);
  await mark('a', true);
  await held.finish();
  await first;
  expect(held.calls).toEqual([true]);

  const failing = expect(mark('a', true)).rejects.toBe('offline');
  const other = mark('b', false);
  // Discarded when the running call fails. The call for "b" has its own key and isn't affected.
  await mark('a', false);
  await held.fail('offline');
  await failing;
  await held.finish();
  await other;
  expect(held.calls).toEqual([true, true, false]);
  expect(done).toEqual(['a', 'a', 'b']);
});

test('the promise cache shares pending results and removes failed ones', async () => {
  const held = heldCalls();
  const cache = createKeyedPromiseCache(held.call);
  const old = cache.get('a');
  expect(cache.get('a')).toBe(old);
  // The first load is still pending. Its later failure must not remove the newer promise that is
  // cached under the same key.
  cache.forget('a');
  const current = cache.get('a');
  const failing = expect(old).rejects.toBe('gone');
  await held.fail('gone');
  await failing;
  expect(cache.get('a')).toBe(current);
  const failingToo = expect(current).rejects.toBe('gone');
  await held.fail('gone');
  await failingToo;
  expect(cache.size()).toBe(0);
});
