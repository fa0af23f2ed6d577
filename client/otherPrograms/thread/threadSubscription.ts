// The phone has its own subscription (app/src/thread/history/threadSync).
import type { ProductEvent, ThreadSnapshot } from '@wemblix/schema/thread';
import {
  abortableDelay,
  anySignal,
  isRetryableError,
  requestDeadline,
  retryDelayMs,
  withAbort,
} from '../../src/server/retry';

// Follows a thread until it is aborted. Each event is applied to the snapshot of the caller, and
// its side effects run once. The two can diverge: if the snapshot is older than the loaded thread,
// side effects continue while the snapshot is refetched. The events in between are then replayed
// for whichever of the two has missed them.

export const IDLE_TIMEOUT_MS = 45_000;
const FIRST_DELAY_MS = 250;
const MAX_DELAY_MS = 5000;

type Position = Pick<ThreadSnapshot, 'threadId' | 'cursor'>;
type MaybePromise<Value> = Value | Promise<Value>;

export interface ThreadSubscriptionOptions<Head extends Position> {
  /** Ends the subscription. */
  signal: AbortSignal;
  loadInitial(): Promise<Head | null | undefined>;
  /** Retried until it succeeds if `loadInitial` failed. */
  loadHead(): Promise<Head | null | undefined>;
  /** The snapshot that the caller renders. */
  currentSnapshot(): Position | null | undefined;
  /** Refetches the snapshot of the caller. */
  refresh(): Promise<unknown>;
  subscribe(cursor: number, signal: AbortSignal): Promise<AsyncIterable<ProductEvent>>;
  /** Called before an event is applied, unless its side effects have run already. */
  beforeEvent?(event: ProductEvent): MaybePromise<unknown>;
  applyEvent(event: ProductEvent): MaybePromise<unknown>;
  /** Runs the side effects of an event. */
  onEvent(event: ProductEvent, head: Head): MaybePromise<unknown>;
  /** Registers a function that reconnects at once. Returns a function that unregisters it. */
  onWake?(wake: () => void): () => void;
}

type Phase =
  | { name: 'live' }
  /** The snapshot is outdated: events aren't applied. */
  | { name: 'snapshot' }
  /** The snapshot includes events up to `applied`, and side effects have run up to `delivered`. */
  | { name: 'replay'; applied: number; delivered: number };

const longer = (delay: number) => Math.min(delay * 2, MAX_DELAY_MS);

/** Resolves when the subscription has ended. Errors of the options' functions never reject it. */
export async function runThreadSubscription<Head extends Position>(
  options: ThreadSubscriptionOptions<Head>,
): Promise<void> {
  const stopping = new AbortController();
  const stopped = anySignal([options.signal, stopping.signal]);
  let lastFailure: unknown;
  let retryDelay = FIRST_DELAY_MS;
  let isWoken = false;
  let stream = new AbortController();
  const waits = new Set<AbortController>();

  function noteFailure(error: unknown) {
    if (retryDelayMs(error, 0) >= retryDelayMs(lastFailure, 0)) lastFailure = error;
    if (!isRetryableError(error)) stopping.abort();
  }
  /** Returns undefined if the call failed or `signal` aborted it. */
  async function attempt<Value>(
    call: () => MaybePromise<Value>,
    signal = stopped,
  ): Promise<Value | undefined> {
    if (signal.aborted) return undefined;
    try {
      return await withAbort((async () => call())(), signal);
    } catch (error) {
      if (!signal.aborted) noteFailure(error);
      return undefined;
    }
  }
  /** Waits for `delay`, or longer if the server requested it. Returns false if aborted. */
  async function wait(delay: number, signal = stopped): Promise<boolean> {
    const pause = retryDelayMs(lastFailure, delay);
    lastFailure = undefined;
    const waiting = new AbortController();
    waits.add(waiting);
    await abortableDelay(pause, anySignal([signal, waiting.signal]));
    waits.delete(waiting);
    waiting.abort();
    return !signal.aborted;
  }
  function wake() {
    if (stopped.aborted) return;
    isWoken = true;
    lastFailure = undefined;
    retryDelay = FIRST_DELAY_MS;
    for (const waiting of waits) waiting.abort();
    stream.abort();
  }

  async function loadThread(): Promise<Head | undefined> {
    let head = await attempt(() => options.loadInitial());
    for (let delay = FIRST_DELAY_MS; !head && (await wait(delay)); delay = longer(delay))
      head = await attempt(() => options.loadHead());
    return stopped.aborted ? undefined : (head ?? undefined);
  }

  async function follow(head: Head) {
    let { cursor } = head;
    let effectsCursor = cursor;
    /** Incremented by each new subscription and recovery, which ends older ones. */
    let generation = 0;
    const shownCursor = (threadId = head.threadId) => {
      const shown = options.currentSnapshot();
      return shown?.threadId === threadId ? shown.cursor : undefined;
    };
    const isBehind = (shownCursor() ?? Number.NEGATIVE_INFINITY) < head.cursor;
    let phase: Phase = { name: isBehind ? 'snapshot' : 'live' };

    const recovery = new AbortController();
    const recovering = anySignal([stopped, recovery.signal]);
    function commitRecovery() {
      const shown = shownCursor();
      if (phase.name !== 'snapshot' || stopped.aborted || shown === undefined) return;
      phase = { name: 'replay', applied: shown, delivered: effectsCursor };
      cursor = Math.min(shown, effectsCursor);
      generation += 1;
      stream.abort();
      recovery.abort();
    }
    async function recover() {
      for (let delay = FIRST_DELAY_MS; await wait(delay, recovering); delay = longer(delay)) {
        await attempt(() => options.refresh(), recovering);
        commitRecovery();
      }
    }

    async function take(event: ProductEvent, isCurrent: () => boolean) {
      retryDelay = FIRST_DELAY_MS;
      if (event.type === 'heartbeat') return;
      const { seq } = event;
      cursor = Math.max(cursor, seq);
      const areEffectsDue = phase.name !== 'replay' || seq > phase.delivered;
      if (areEffectsDue) await attempt(() => options.beforeEvent?.(event));
      if (!isCurrent()) return;

      if (phase.name === 'replay')
        phase.applied = Math.max(phase.applied, shownCursor() ?? phase.applied);
      const isMissing = phase.name === 'live' || (phase.name === 'replay' && seq > phase.applied);
      if (isMissing && shownCursor(event.threadId) !== undefined)
        await attempt(() => options.applyEvent(event));
      if (!isCurrent()) return;

      if (areEffectsDue) {
        // Set before the call, so that a recovery during it doesn't run the side effects again.
        effectsCursor = Math.max(effectsCursor, seq);
        await attempt(() => options.onEvent(event, head));
        if (!isCurrent()) return;
      }
      if (phase.name === 'replay' && seq >= Math.max(phase.applied, phase.delivered))
        phase = { name: 'live' };
    }

    /** Reads until the stream ends, fails, times out or is aborted. */
    async function read(
      events: AsyncIterable<ProductEvent>,
      signal: AbortSignal,
      isCurrent: () => boolean,
    ) {
      const iterator = events[Symbol.asyncIterator]();
      while (isCurrent()) {
        const idle = requestDeadline(IDLE_TIMEOUT_MS, 'The stream fell silent.', signal);
        const next = await attempt(() => iterator.next(), idle.signal);
        idle.dispose();
        if (!next || next.done) break;
        await take(next.value, isCurrent);
      }
      // Not awaited: for a stalled stream, this promise never settles.
      (async () => iterator.return?.())().catch(() => {});
    }

    const recoveryEnd = isBehind ? recover() : undefined;
    while (!stopped.aborted) {
      isWoken = false;
      generation += 1;
      const pass = generation;
      const isCurrent = () => generation === pass && !stopped.aborted;
      stream = new AbortController();
      const signal = anySignal([stopped, stream.signal]);
      const events = await attempt(() => options.subscribe(cursor, signal), signal);
      if (signal.aborted || !isCurrent()) continue;
      if (events) await read(events, signal, isCurrent);
      stream.abort();
      if (!isCurrent()) continue;

      await attempt(() => options.refresh());
      commitRecovery();
      if (!isCurrent()) continue;
      if (!isWoken) await wait(retryDelay);
      if (isCurrent()) retryDelay = isWoken ? FIRST_DELAY_MS : longer(retryDelay);
    }
    await recoveryEnd;
  }

  const unregisterWake = options.onWake?.(wake);
  try {
    const head = await loadThread();
    if (head) await follow(head);
  } finally {
    unregisterWake?.();
    stopping.abort();
    stream.abort();
  }
}
