/*
 * Checks how single lookups of a bot's routines are gathered into batch requests, when they fall
 * back to one request per bot, and how aborting works. lookupWith supplies both request functions
 * and logs their calls in one list, where a number is the size of a batch and a string is a bot
 * requested singly.
 */
import { createRoutineMentionBatcher } from './mentionLookup';

const ids = (count: number) => Array.from({ length: count }, (_, at) => `bot${at}`);

/** Returns each bot's own id as its routines, and records the requests. */
function lookupWith(answer: (botIds: string[]) => string[] = (botIds) => botIds) {
  const requests: (string | number)[] = [];
  let running = 0;
  let mostAtOnce = 0;
  const lookup = createRoutineMentionBatcher(
    async (botIds) => {
      requests.push(botIds.length);
      return answer(botIds).map((botId) => ({ botId, routines: [botId] }));
    },
    async (botId) => {
      requests.push(botId);
      running += 1;
      mostAtOnce = Math.max(mostAtOnce, running);
      // Holding each request open for a moment lets parallel ones overlap, so the peak can be
      // measured.
      await new Promise(setImmediate);
      running -= 1;
      return [botId];
    },
  );
  return { lookup, requests, mostAtOnce: () => mostAtOnce };
}

// Three bots are requested one by one, five share a batch, and 250 are split into batches of at
// most 100.
test.each([
  [3, ids(3)],
  [5, [5]],
  [250, [100, 100, 50]],
])('looks up the routines of %d bots in few requests', async (count, calls) => {
  const { lookup, requests } = lookupWith();
  const found = await Promise.all(ids(count).map((botId) => lookup(botId)));
  expect(found).toEqual(ids(count).map((botId) => [botId]));
  expect(requests).toEqual(calls);
});

test('requests each bot singly that a batch did not return', async () => {
  // The batch answer leaves out bot0, so only that bot is requested again.
  const partial = lookupWith((botIds) => botIds.slice(1));
  await Promise.all(ids(6).map((botId) => partial.lookup(botId)));
  expect(partial.requests).toEqual([6, 'bot0']);

  const failing = lookupWith(() => {
    throw new Error('too large');
  });
  const found = await Promise.all(ids(9).map((botId) => failing.lookup(botId)));
  expect(found).toHaveLength(9);
  // After the failed batch all nine bots are requested singly, four at a time at the peak.
  expect(failing.mostAtOnce()).toBe(4);

  // A batch answer that is not a list must also lead to single requests.
  const odd = createRoutineMentionBatcher(
    async () => ({}) as never,
    async (botId) => botId,
  );
  expect(await Promise.all(ids(5).map((botId) => odd(botId)))).toEqual(ids(5));
});

test('skips aborted lookups', async () => {
  const { lookup, requests } = lookupWith();
  const left = new AbortController();
  const results = Promise.allSettled(
    ids(6).map((botId, at) => lookup(botId, at < 3 ? left.signal : undefined)),
  );
  // Aborting before any request goes out leaves three lookups, few enough to be requested singly.
  left.abort(new Error('left'));
  const [first, , , fourth] = await results;
  expect(first).toMatchObject({ status: 'rejected', reason: { message: 'left' } });
  expect(fourth).toMatchObject({ status: 'fulfilled', value: ['bot3'] });
  expect(requests).toEqual(['bot3', 'bot4', 'bot5']);
});

test('aborts a batch once all of its lookups are aborted', async () => {
  const signals: AbortSignal[] = [];
  const lookup = createRoutineMentionBatcher(
    (_, signal) => {
      signals.push(signal);
      // The batch never settles, so the lookups can only end through their signals.
      return new Promise<never>(() => {});
    },
    async () => [],
  );
  const leaving = [new AbortController(), new AbortController()];
  const results = Promise.allSettled(
    ids(6).map((botId, at) => lookup(botId, leaving[at % 2]!.signal)),
  );
  // Gives the batch a chance to start, so that its signal has been recorded.
  await Promise.resolve();
  leaving[0]!.abort();
  // The odd-numbered bots still wait for this batch, so it must go on.
  expect(signals[0]?.aborted).toBe(false);
  leaving[1]!.abort();
  expect(signals[0]?.aborted).toBe(true);
  await results;
});
