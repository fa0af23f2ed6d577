import {
  COMPUTER_HEARTBEAT_MS,
  type ComputerCall,
  type ComputerSession,
  createComputerSession,
} from '@wemblix/client/computer';
import { router, useIsFocused } from 'expo-router';
import { useEffect, useState, useSyncExternalStore } from 'react';

import { useAppForeground } from '../platform/appForeground';
import { useForegroundPoll } from '../platform/foregroundPoll';
import { currentApiBase } from '../session/serverAddress';

/** Each request is followed once, however often its screen is opened. */
const followedRequests = new Set<string>();

/** What leads to the screen of a computer. With the last three, a bot waits for its user there. */
export interface ComputerRoute {
  botId?: string;
  name?: string;
  takeover?: string;
  computerId?: string;
  runId?: string;
}

/** The computer of one bot, for as long as its screen is open. */
export function useComputerSession(botId: string, call: ComputerCall) {
  const [session] = useState(() =>
    createComputerSession({ botId, call, apiBase: currentApiBase, followedRequests }),
  );
  const state = useSyncExternalStore(session.subscribe, session.getSnapshot);
  useEffect(() => {
    if (!botId) return;
    session.start();
    return session.dispose;
  }, [botId, session]);

  const isInFront = useIsFocused();
  const isWatched = useAppForeground() && isInFront;
  useEffect(() => session.setWatched(isWatched), [session, isWatched]);

  // Goes on below another screen: without it, control would be lost.
  useForegroundPoll(session.heartbeat, COMPUTER_HEARTBEAT_MS, state.status?.state === 'running');
  return { session, state };
}

/** Takes up the request that led here, and clears it away: a return is none. */
export function useRequestedTakeover(
  session: ComputerSession,
  { takeover: recoveryId, computerId, runId }: ComputerRoute,
) {
  useEffect(() => {
    if (!recoveryId || !computerId || !runId) return;
    session.follow({ recoveryId, computerId, runId });
    router.setParams({ takeover: undefined, computerId: undefined, runId: undefined });
  }, [session, recoveryId, computerId, runId]);
}
