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

/** Handled requests, so that reopening the screen doesn't repeat them. */
const followedRequests = new Set<string>();

/** Parameters of the screen. The last three identify a bot's request for help. */
export interface ComputerRoute {
  botId?: string;
  name?: string;
  takeover?: string;
  computerId?: string;
  runId?: string;
}

/** The computer of a bot while its screen is mounted. */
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

  const isFocused = useIsFocused();
  const isVisible = useAppForeground() && isFocused;
  useEffect(() => session.setWatched(isVisible), [session, isVisible]);

  // Continues while another screen is on top, since control would be lost without heartbeats.
  useForegroundPoll(session.heartbeat, COMPUTER_HEARTBEAT_MS, state.status?.state === 'running');
  return { session, state };
}

/** Handles the request for help in the route, and removes it from the parameters. */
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
