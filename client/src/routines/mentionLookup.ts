/*
 * Gathers the routine lookups made before the next microtask and serves them with shared or single
 * requests. Each call adds to `waiting`, and the first one queues `flush`, which takes over the
 * list and chooses between `lookUpSingly` and `lookUpTogether`. A failed batch counts as an empty
 * reply, so its bots are then looked up singly. Aborted lookups are skipped and their own promises
 * stay pending; the caller holds the promise from `withAbort` instead.
 */
import { ROUTINE_MENTION_BATCH_MAX } from '@wemblix/schema/routines';
import { withAbort } from '../server/retry';

/** Up to this many lookups are sent as single requests. Also limits their concurrency. */
const MAX_SINGLE_LOOKUPS = 4;

interface Lookup<Routines> {
  botId: string;
  signal?: AbortSignal;
  resolve(routines: Routines): void;
  reject(error: unknown): void;
}

/** Batches lookups within one microtask. Bots that a batch doesn't return are requested singly. */
export function createRoutineMentionBatcher<Routines>(
  fetchBatch: (
    botIds: string[],
    signal: AbortSignal,
  ) => Promise<readonly { botId: string; routines: Routines }[]>,
  fetchOne: (botId: string, signal?: AbortSignal) => Promise<Routines>,
): (botId: string, signal?: AbortSignal) => Promise<Routines> {
  let waiting: Lookup<Routines>[] = [];

  async function flush() {
    const lookups = waiting.filter(isWanted);
    // Emptied before the first `await`, so that a call made while requests are running finds an
    // empty list and queues a flush of its own.
    waiting = [];
    if (lookups.length <= MAX_SINGLE_LOOKUPS) return lookUpSingly(lookups);
    // Batches run one after another. The second filter drops lookups that were aborted while an
    // earlier batch was under way.
    for (let start = 0; start < lookups.length; start += ROUTINE_MENTION_BATCH_MAX)
      await lookUpTogether(
        lookups.slice(start, start + ROUTINE_MENTION_BATCH_MAX).filter(isWanted),
      );
  }

  async function lookUpTogether(lookups: readonly Lookup<Routines>[]) {
    if (!lookups.length) return;
    // Five lookups of one bot send a single id, and the loop below resolves all five from the same
    // entry.
    const botIds = [...new Set(lookups.map(({ botId }) => botId))];
    const { signal, dispose } = signalOfAll(lookups.map((lookup) => lookup.signal));
    const found = await fetchBatch(botIds, signal)
      .then((reply) => new Map(reply.map(({ botId, routines }) => [botId, routines])))
      .catch(() => new Map<string, Routines>())
      .finally(dispose);
    for (const { botId, resolve } of lookups) if (found.has(botId)) resolve(found.get(botId)!);
    await lookUpSingly(lookups.filter(({ botId }) => !found.has(botId)));
  }

  async function lookUpSingly(lookups: readonly Lookup<Routines>[]) {
    // Shared by all workers. `shift` runs synchronously, so no two of them take the same lookup.
    const left = [...lookups];
    const work = async () => {
      // Errors go to `next.reject`, so a failed request doesn't stop the worker from taking the
      // next lookup.
      for (let next = left.shift(); next; next = left.shift())
        if (isWanted(next)) await fetchOne(next.botId, next.signal).then(next.resolve, next.reject);
    };
    await Promise.all(Array.from({ length: MAX_SINGLE_LOOKUPS }, work));
  }

  return (botId, signal) => {
    const routines = new Promise<Routines>((resolve, reject) => {
      if (signal?.aborted) return;
      if (!waiting.length) queueMicrotask(flush);
      waiting.push({ botId, signal, resolve, reject });
    });
    return signal ? withAbort(routines, signal) : routines;
  };
}

const isWanted = ({ signal }: { signal?: AbortSignal }) => !signal?.aborted;

/** Aborts once all signals are aborted, and never if one is undefined. */
function signalOfAll(signals: readonly (AbortSignal | undefined)[]) {
  const controller = new AbortController();
  const given = new Set(signals.filter((signal) => signal !== undefined));
  const check = () => {
    if (signals.every((signal) => signal?.aborted)) controller.abort();
  };
  // An already aborted signal would fire no event. `flush` filters those out immediately before.
  for (const signal of given) signal.addEventListener('abort', check);
  const dispose = () => {
    for (const signal of given) signal.removeEventListener('abort', check);
  };
  return { signal: controller.signal, dispose };
}
