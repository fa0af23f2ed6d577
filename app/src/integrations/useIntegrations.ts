import { useIsFocused } from 'expo-router';
import { useEffect, useState, useSyncExternalStore } from 'react';

import { isServerReachable, subscribeServerReachable } from '../server/reachability';
import { useServerReachable } from '../server/serverReachable';
import { subscribeSelectedSpace } from '../session/spaceSelection';
import { useAppReturn } from '../settings/appReturn';
import { useServerWatch } from '../settings/serverWatch';
import { createAppActions } from './appActions';
import { createIntegrationsState } from './integrationsState';
import { createSourceActions } from './sourceActions';

const createIntegrations = () => {
  const state = createIntegrationsState();
  return { state, apps: createAppActions(state), sources: createSourceActions(state) };
};

/** The integrations of the selected space, loaded while the screen is in front, and what can be done. */
export function useIntegrations() {
  const [integrations] = useState(createIntegrations);
  const { state } = integrations;
  const data = useSyncExternalStore(state.subscribe, state.getSnapshot);
  const isFocused = useIsFocused();
  const isReachable = useServerReachable();
  useServerWatch(isFocused && !isReachable);
  useEffect(() => {
    if (!isFocused) return;
    const reload = () => void state.retryRefresh();
    const subscriptions = [
      state.enter(),
      subscribeSelectedSpace(reload),
      subscribeServerReachable(() => {
        if (isServerReachable()) reload();
      }),
    ];
    return () => {
      for (const unsubscribe of subscriptions) unsubscribe();
    };
  }, [state, isFocused]);
  // From the browser, where the user has signed in to something.
  useAppReturn(() => void state.retryRefresh());
  return { ...integrations, data };
}
export type IntegrationsScreenState = ReturnType<typeof useIntegrations>;
