import { useEffect, useEffectEvent, useRef, useState } from 'react';

import {
  archivedChatCounts,
  loadAllArchivedChats,
  onArchivedChatsChanged,
} from '../chats/archivedChats';
import { useAppForeground } from '../platform/appForeground';
import { startOfToday, subscribeToday } from '../platform/today';

export const INBOX_POLL_INTERVAL_MS = 15_000;
export const ACTIVITY_POLL_INTERVAL_MS = 60_000;

/**
 * Runs `poll` at once and again each time the interval has passed since it ended, while the app is
 * in front. Exactly false stops it until it is enabled anew, or `isFine` again: something else may
 * have loaded meanwhile what the poll was refused.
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
    void run();
    return () => {
      isStopped = true;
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

/** The start of the current day, by which rows word their times. */
export function useInboxDay(isInFront: boolean): number {
  const [day, setDay] = useState(startOfToday);
  useEffect(() => {
    if (!isInFront) return;
    const follow = () => setDay(startOfToday());
    follow();
    return subscribeToday(follow);
  }, [isInFront]);
  return day;
}

const NO_COUNTS = { bots: 0, groups: 0 };

/** How many chats of all spaces are archived, as far as that is known for this space. */
export function useArchivedCount(spaceId: string | undefined, enabled: boolean): number {
  const [known, setKnown] = useState({ spaceId, counts: NO_COUNTS });
  useEffect(() => {
    if (!enabled || !spaceId) return;
    let loads = 0;
    const load = async () => {
      loads += 1;
      const current = loads;
      const lists = await loadAllArchivedChats();
      if (current !== loads) return;
      setKnown((last) => {
        const previous = last.spaceId === spaceId ? last.counts : NO_COUNTS;
        return { spaceId, counts: archivedChatCounts(previous, lists) };
      });
    };
    void load();
    const unsubscribe = onArchivedChatsChanged(load);
    return () => {
      loads += 1;
      unsubscribe();
    };
  }, [spaceId, enabled]);
  return known.spaceId === spaceId ? known.counts.bots + known.counts.groups : 0;
}
