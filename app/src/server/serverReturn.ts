import { useIsFocused } from 'expo-router';
import { useEffect, useEffectEvent } from 'react';

import { subscribeSessionRotation } from '../session/sessionToken';
import { rpc } from './procedureCall';
import { isServerReachable, onServerReturn, useServerReachable } from './reachability';

const INTERVAL_MS = 5000;

/** Callbacks with the time when each was added. */
const callbacks = new Map<() => void, number>();
let timer: ReturnType<typeof setInterval> | undefined;

async function checkServer(): Promise<void> {
  // Skip recent callbacks until the next check: their errors would disappear before they can be read.
  const newest = performance.now() - INTERVAL_MS / 2;
  await rpc('health').catch(() => {});
  if (isServerReachable())
    for (const [callback, since] of [...callbacks]) if (since < newest) callback();
}

/**
 * Polls the server every few seconds, and calls back whenever it is reachable, until the returned
 * function is called. All callers share one request. Subscribers of the reachability are notified, too.
 */
export function awaitServer(onReturn: () => void): () => void {
  const callback = () => onReturn();
  callbacks.set(callback, performance.now());
  timer ??= setInterval(() => void checkServer(), INTERVAL_MS);
  return () => {
    callbacks.delete(callback);
    if (callbacks.size > 0) return;
    clearInterval(timer);
    timer = undefined;
  };
}

/** Polls the server while `isWaiting` is true, which keeps the reachability up to date. */
export function useServerWatch(isWaiting: boolean): void {
  useEffect(() => (isWaiting ? awaitServer(() => {}) : undefined), [isWaiting]);
}

/** An error that may be temporary. */
export interface Retriable {
  /** When to retry; undefined if that is useless, or if the server's return triggers it. */
  retryMs?: number;
}

/**
 * Calls back when the server is reachable again while the screen is focused, and when the user has a
 * new token, since the server may have rejected the old one. After a server error, calls back once
 * after `retryMs`.
 */
export function useServerReturn(onReturn: () => void, failed?: Retriable): void {
  const isFocused = useIsFocused();
  const isReachable = useServerReachable();
  useServerWatch(isFocused && !isReachable);
  const notify = useEffectEvent(onReturn);
  useEffect(() => (isFocused ? onServerReturn(() => notify()) : undefined), [isFocused]);
  useEffect(() => (isFocused ? subscribeSessionRotation(() => notify()) : undefined), [isFocused]);
  useEffect(() => {
    if (!isFocused || failed?.retryMs === undefined) return;
    const timer = setTimeout(() => notify(), failed.retryMs);
    return () => clearTimeout(timer);
  }, [isFocused, failed]);
}
