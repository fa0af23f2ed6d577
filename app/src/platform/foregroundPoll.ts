import { useEffect, useEffectEvent, useRef } from 'react';

import { afterPaint } from './afterPaint';
import { useAppForeground } from './appForeground';

/**
 * Calls `poll` after the first paint, and again `intervalMs` after each call has ended, while the
 * app is in the foreground. Polling stops when `poll` resolves to exactly false. It resumes when
 * `enabled` or `isFine` becomes true again: another request may have succeeded meanwhile.
 */
export function useForegroundPoll(
  poll: () => Promise<unknown>,
  intervalMs: number,
  enabled: boolean,
  isFine = true,
): void {
  const isInForeground = useAppForeground();
  /** Kept when the effect is cleaned up: a quick return waits for the same call. */
  const pending = useRef<Promise<unknown>>(undefined);
  const callPoll = useEffectEvent(poll);
  /** Set while polling is stopped by a failure. */
  const resume = useRef<() => void>(undefined);

  useEffect(() => {
    if (!enabled || !isInForeground) return;
    let isStopped = false;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const run = async () => {
      pending.current ??= callPoll().catch(() => undefined);
      const call = pending.current;
      const outcome = await call;
      if (pending.current === call) pending.current = undefined;
      if (isStopped) return;
      if (outcome === false) resume.current = wait;
      else wait();
    };
    const wait = () => {
      timer = setTimeout(run, intervalMs);
    };
    const cancel = afterPaint(run);
    return () => {
      isStopped = true;
      cancel();
      resume.current = undefined;
      clearTimeout(timer);
    };
  }, [enabled, isInForeground, intervalMs]);

  useEffect(() => {
    if (!isFine) return;
    resume.current?.();
    resume.current = undefined;
  }, [isFine]);
}
