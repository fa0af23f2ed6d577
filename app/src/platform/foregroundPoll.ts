import { useEffect, useEffectEvent, useRef } from 'react';

import { afterPaint } from './afterPaint';
import { useAppForeground } from './appForeground';

/**
 * Runs `poll` once the screen is drawn, and again each time the interval has passed since it ended,
 * while the app is in front. Exactly false stops it until it is enabled anew, or `isFine` again:
 * something else may have loaded meanwhile what the poll was refused.
 */
export function useForegroundPoll(
  poll: () => Promise<unknown>,
  intervalMs: number,
  enabled: boolean,
  isFine = true,
): void {
  const isInFront = useAppForeground();
  /** Outlives a stop: a quick return waits for the same call. */
  const underWay = useRef<Promise<unknown>>(undefined);
  const callPoll = useEffectEvent(poll);
  /** Set while a refusal has stopped the poll. */
  const goOn = useRef<() => void>(undefined);

  useEffect(() => {
    if (!enabled || !isInFront) return;
    let isStopped = false;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const run = async () => {
      underWay.current ??= callPoll().catch(() => undefined);
      const call = underWay.current;
      const outcome = await call;
      if (underWay.current === call) underWay.current = undefined;
      if (isStopped) return;
      if (outcome === false) goOn.current = wait;
      else wait();
    };
    const wait = () => {
      timer = setTimeout(run, intervalMs);
    };
    const cancel = afterPaint(run);
    return () => {
      isStopped = true;
      cancel();
      goOn.current = undefined;
      clearTimeout(timer);
    };
  }, [enabled, isInFront, intervalMs]);

  useEffect(() => {
    if (!isFine) return;
    goOn.current?.();
    goOn.current = undefined;
  }, [isFine]);
}
