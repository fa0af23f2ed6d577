import { abortableDelay } from '../server';

// The page of a remote screen reports the state of its connection. If it disconnects, it is
// reloaded as soon as it is reachable, but not repeatedly.

/** States that the page reports. */
export const SCREEN_PAGE_STATES = [
  'loading',
  'connecting',
  'connected',
  'failed',
  'disconnected',
] as const;
export type ScreenPageState = (typeof SCREEN_PAGE_STATES)[number];

/** The delay from a disconnect to the first probe. */
export const SCREEN_RECONNECT_DELAY_MS = 1000;
/** After a second disconnect within this time, the user has to reload. */
export const SCREEN_RECONNECT_EVERY_MS = 30_000;
export const SCREEN_RECONNECT_PROBE_MS = 1000;
export const SCREEN_RECONNECT_WAIT_MS = 15_000;

/** Marks requests that only check whether the page is reachable. */
export const SCREEN_PROBE_PARAM = 'wemblet_probe';

export function screenProbeUrl(address: string): string {
  const [page = '', ...fragment] = address.split('#');
  const probe = `${page}${page.includes('?') ? '&' : '?'}${SCREEN_PROBE_PARAM}=1`;
  return [probe, ...fragment].join('#');
}

export interface ScreenReconnect {
  /** Called when the page is reloaded. */
  loaded(): void;
  /** Returns how to handle a state that the page reports. */
  report(state: ScreenPageState, now?: number): 'none' | 'error' | 'reconnect';
}

export function createScreenReconnect(): ScreenReconnect {
  let wasConnected = false;
  let lastReconnect = Number.NEGATIVE_INFINITY;
  return {
    loaded() {
      wasConnected = false;
    },
    report(state, now = Date.now()) {
      if (state === 'connected') wasConnected = true;
      if (state !== 'disconnected' && state !== 'failed') return 'none';
      if (!wasConnected || now - lastReconnect < SCREEN_RECONNECT_EVERY_MS) return 'error';
      wasConnected = false;
      lastReconnect = now;
      return 'reconnect';
    },
  };
}

/** For programs that show several screens at once, identified by a key. */
export function createScreenReconnects(): { for(key: string): ScreenReconnect } {
  const screens = new Map<string, ScreenReconnect>();
  return {
    for(key) {
      const screen = screens.get(key) ?? createScreenReconnect();
      screens.set(key, screen);
      return screen;
    },
  };
}

interface ScreenPageWait {
  signal?: AbortSignal;
  sleep?: (ms: number) => Promise<unknown>;
  now?: () => number;
}

/** No response and gateway errors are temporary. */
const mayComeBack = (status: number | undefined) =>
  status === undefined || status === 502 || status === 503;

/** Polls the page until it responds with success or a permanent error. */
export async function waitForScreenPage(
  probe: (signal: AbortSignal) => Promise<number | undefined>,
  { signal, sleep = abortableDelay, now = Date.now }: ScreenPageWait = {},
): Promise<'ready' | 'refused' | 'timeout' | 'cancelled'> {
  const deadline = now() + SCREEN_RECONNECT_WAIT_MS;
  for (;;) {
    if (signal?.aborted) return 'cancelled';
    const left = deadline - now();
    if (left <= 0) return 'timeout';
    const status = await probeWithin(left, probe, signal);
    if (signal?.aborted) return 'cancelled';
    if (status === 'timeout') return 'timeout';
    if (status !== undefined && status >= 200 && status < 300) return 'ready';
    if (!mayComeBack(status)) return 'refused';
    if (deadline - now() <= SCREEN_RECONNECT_PROBE_MS) return 'timeout';
    await sleep(SCREEN_RECONNECT_PROBE_MS);
  }
}

/** Limits the duration of a probe. Whatever finishes first aborts the others. */
async function probeWithin(
  ms: number,
  probe: (signal: AbortSignal) => Promise<number | undefined>,
  signal?: AbortSignal,
): Promise<number | undefined | 'timeout'> {
  const asking = new AbortController();
  const waiting = new AbortController();
  const stop = () => waiting.abort();
  signal?.addEventListener('abort', stop);
  const answer = probe(asking.signal).catch(() => undefined);
  const timeUp = abortableDelay(ms, waiting.signal).then(() => 'timeout' as const);
  const first = await Promise.race([answer, timeUp]);
  signal?.removeEventListener('abort', stop);
  waiting.abort();
  asking.abort();
  return first;
}
