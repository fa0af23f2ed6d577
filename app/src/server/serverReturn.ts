import { useIsFocused } from 'expo-router';
import { useEffect, useEffectEvent } from 'react';

import { rpc } from './procedureCall';
import { isServerReachable, onServerReturn } from './reachability';
import { useServerReachable } from './serverReachable';

const INTERVAL_MS = 5000;

/** With the time since when each waits. */
const waiters = new Map<() => void, number>();
let timer: ReturnType<typeof setInterval> | undefined;

async function askServer(): Promise<void> {
  // Whoever came last waits for the next answer: their error would be gone before it could be read.
  const newest = performance.now() - INTERVAL_MS / 2;
  await rpc('health').catch(() => {});
  if (isServerReachable()) for (const [tell, since] of [...waiters]) if (since < newest) tell();
}

/**
 * Asks every few seconds whether the server is back, until the returned function is called, and tells
 * once it answers. Whoever follows its answers hears of that, too. One question serves all.
 */
export function awaitServer(tell: () => void): () => void {
  const waiter = () => tell();
  waiters.set(waiter, performance.now());
  timer ??= setInterval(() => void askServer(), INTERVAL_MS);
  return () => {
    waiters.delete(waiter);
    if (waiters.size > 0) return;
    clearInterval(timer);
    timer = undefined;
  };
}

/** Keeps asking for as long as this is true: whoever follows what is known of the server hears of it. */
export function useServerWatch(isWaiting: boolean): void {
  useEffect(() => (isWaiting ? awaitServer(() => {}) : undefined), [isWaiting]);
}

/** A failure that may pass. */
export interface Retriable {
  /** When to try again; nothing where that is useless, or the server's return tells. */
  retryMs?: number;
}

/**
 * Tells when the server is back with this screen in front: what it shows may be old, or missing. One
 * that has answered with a failure was never gone: each one is told once, after its time.
 */
export function useServerReturn(onReturn: () => void, failed?: Retriable): void {
  const isFocused = useIsFocused();
  const isReachable = useServerReachable();
  useServerWatch(isFocused && !isReachable);
  const tell = useEffectEvent(onReturn);
  useEffect(() => (isFocused ? onServerReturn(() => tell()) : undefined), [isFocused]);
  useEffect(() => {
    if (!isFocused || failed?.retryMs === undefined) return;
    const timer = setTimeout(() => tell(), failed.retryMs);
    return () => clearTimeout(timer);
  }, [isFocused, failed]);
}
