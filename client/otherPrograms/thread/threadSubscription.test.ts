/*
 * Runs `runThreadSubscription` on fake timers, so minutes of timeouts and backoff pass at once and
 * the times of attempts are exact. `follow` supplies working defaults, starts the loop and records
 * when it subscribes. The tests replace single options, move the clock where needed, then stop the
 * loop and await its end. The last one simulates a server with random failures and compares which
 * events arrived.
 */
import type { ProductEvent } from '@wemblix/schema/thread';
import { shippedRandom } from '../../src/avatars/seededChoice';
import { anEvent, aThread } from '../../src/testing';
import { runThreadSubscription, type ThreadSubscriptionOptions } from './threadSubscription';

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

const sleep = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
const { threadId } = aThread();

/** Subscribes to a thread without events, unless `subscribe` is given, and records when. */
function follow(own: Partial<ThreadSubscriptionOptions<{ threadId: string; cursor: number }>>) {
  const caller = new AbortController();
  const start = Date.now();
  const subscribed: number[] = [];
  const head = { threadId, cursor: 3 };
  const { subscribe = async () => silence(), ...others } = own;
  const ended = runThreadSubscription({
    signal: caller.signal,
    loadInitial: async () => head,
    loadHead: async () => head,
    // The snapshot is level with the loaded thread, so the loop starts live and no recovery adds
    // waits of its own to the recorded times.
    currentSnapshot: () => head,
    refresh: async () => {},
    applyEvent: () => {},
    onEvent: () => {},
    ...others,
    subscribe: (...args) => {
      subscribed.push(Date.now() - start);
      return subscribe(...args);
    },
  });
  return { subscribed, ended, stop: () => caller.abort() };
}
async function* silence(): AsyncGenerator<ProductEvent> {
  await new Promise(() => {});
}
async function* heartbeats(count: number) {
  for (let beat = 0; beat < count; beat += 1) {
    yield anEvent({ type: 'heartbeat' });
    // 40 s stays below the idle timeout of 45 s, so this stream ends by itself instead of timing
    // out.
    await sleep(40_000);
  }
}

test('a silent stream times out and is retried with growing delays', async () => {
  const streams = [silence(), silence(), heartbeats(2)];
  const loop = follow({ subscribe: async () => streams.shift() ?? silence() });
  // 45 s of silence and 250 ms give 45,250; another 45 s and 500 ms give 90,750. Two heartbeats
  // last 80 s, so the next attempt comes at 170,750 + 250 = 171,000.
  await jest.advanceTimersByTimeAsync(260_000);
  // 250 ms, 500 ms; the heartbeats then reset the delay.
  expect(loop.subscribed).toEqual([0, 45_250, 90_750, 171_000, 216_500]);
  loop.stop();
  await loop.ended;
  expect(jest.getTimerCount()).toBe(0);
});

test.each([
  ['a server with a Retry-After', { status: 429, retryAfterMs: 30_000 }, [0, 30_000, 60_000]],
  ['a lost connection', {}, [0, 250, 750, 1750, 3750, 7750, 12_750]],
  ['a request that must not be retried', { status: 403 }, [0]],
])('%s', async (_, failure, attempts) => {
  const loop = follow({ subscribe: () => Promise.reject(Object.assign(new Error(), failure)) });
  await jest.advanceTimersByTimeAsync(attempts.at(-1)! + 100);
  expect(loop.subscribed).toEqual(attempts);
  loop.stop();
  await loop.ended;
});

test('wake reconnects at once', async () => {
  let wake = () => {};
  const unregister = jest.fn();
  const loop = follow({
    subscribe: () => Promise.reject(new Error('offline')),
    onWake: (reconnect) => {
      wake = reconnect;
      return unregister;
    },
  });
  await jest.advanceTimersByTimeAsync(4000);
  // The attempt at 3750 failed and its wait would run until 7750. Waking cuts it short at 4000 and
  // resets the delay, so the next failure waits 250 ms again.
  wake();
  await jest.advanceTimersByTimeAsync(250);
  expect(loop.subscribed).toEqual([0, 250, 750, 1750, 3750, 4000, 4250]);
  loop.stop();
  await loop.ended;
  expect(unregister).toHaveBeenCalled();
});

test('can be aborted during the first load', async () => {
  const loop = follow({ loadInitial: () => new Promise(() => {}) });
  loop.stop();
  await loop.ended;
  expect(loop.subscribed).toEqual([]);
});

test('over an unstable connection, no event is missed and no side effect runs twice', async () => {
  for (let seed = 0; seed < 60; seed += 1) {
    const random = shippedRandom(seed);
    const events: ProductEvent[] = [];
    const emit = () => events.push(anEvent({ type: 'thread.meta', seq: events.length + 1 }));
    for (let earlier = 0; earlier < 5; earlier += 1) emit();
    async function* stream(cursor: number) {
      // `seq` is the index plus one, so `events[cursor]` is the first event after the cursor.
      for (let next = cursor; random() < 0.95; await sleep(random() * 400))
        while (next < events.length) {
          yield events[next++]!;
          if (random() < 0.1) throw new Error('broken');
        }
      if (random() < 0.2) yield* silence();
    }
    const unsteady = async () => {
      await sleep(random() * 300);
      if (random() < 0.3) throw new Error('offline');
    };

    // The snapshot starts outdated, at event 2 or in another thread, while at least five events
    // exist when the thread is loaded. Each run therefore begins with a recovery.
    let shown = { threadId: random() < 0.3 ? 'another' : threadId, cursor: 2 };
    let known = new Set([1, 2]);
    const effects: number[] = [];
    const load = async () => {
      await unsteady();
      return { threadId, cursor: events.length };
    };
    let first = 0;
    const loop = follow({
      loadInitial: load,
      loadHead: load,
      currentSnapshot: () => shown,
      refresh: async () => {
        // Counted before the delay, so the answer can lack events emitted meanwhile, and these
        // must be replayed.
        const fetched = events.length;
        await unsteady();
        if (fetched < shown.cursor && shown.threadId === threadId) return;
        shown = { threadId, cursor: fetched };
        known = new Set(events.slice(0, fetched).map(({ seq }) => seq));
      },
      subscribe: async (cursor) => {
        await unsteady();
        return stream(cursor);
      },
      beforeEvent: () => sleep(random() * 100),
      applyEvent: async ({ seq }) => {
        known.add(seq);
        shown = { ...shown, cursor: seq };
        await sleep(random() * 20);
      },
      onEvent: async ({ seq }, head) => {
        first = head.cursor + 1;
        effects.push(seq);
        await sleep(random() * 100);
      },
    });
    for (let step = 0; step < 40; step += 1) {
      await jest.advanceTimersByTimeAsync(random() * 500);
      emit();
    }
    await jest.advanceTimersByTimeAsync(120_000);
    loop.stop();
    await loop.ended;
    const all = events.map(({ seq }) => seq);
    // With a loaded cursor of 7, `first` is 8 and `slice(7)` starts at event 8. Comparing whole
    // arrays catches gaps, repeats and wrong order, and the seed tells which run failed.
    expect({ seed, effects }).toEqual({ seed, effects: all.slice(first - 1) });
    // A set hides repeated applications, so this checks just that no event is missing.
    expect({ seed, known: [...known].sort((a, b) => a - b) }).toEqual({ seed, known: all });
  }
});
