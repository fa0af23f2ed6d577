/*
 * Gives the integrations screen one state object, the app and source actions that write to it, and
 * a snapshot that rerenders the screen on changes. The state reloads when the selected space
 * changes during focus, and when the app or the server returns.
 */
import { useIsFocused } from 'expo-router';
import { useEffect, useState, useSyncExternalStore } from 'react';
import { useAppReturn } from '../server/appReturn';
import { useServerReturn } from '../server/serverReturn';
import { subscribeSelectedSpace } from '../session/spaceSelection';
import { useOfflineError } from '../ui/offlineError';
import { createAppActions } from './appActions';
import { createIntegrationsState } from './integrationsState';
import { createSourceActions } from './sourceActions';

const createIntegrations = () => {
  // Both sets of actions must get this same object, or their changes wouldn't reach the snapshot
  // shown.
  const state = createIntegrationsState();
  return { state, apps: createAppActions(state), sources: createSourceActions(state) };
};

/** Integrations of the selected space with their actions. Loads while the screen is focused. */
export function useIntegrations() {
  // The initializer runs once per mount, which keeps the state and its `subscribe` function the
  // same across renders.
  const [integrations] = useState(createIntegrations);
  const { state } = integrations;
  const data = useSyncExternalStore(state.subscribe, state.getSnapshot);
  const isFocused = useIsFocused();
  const reload = () => void state.retryRefresh();
  // What `enter` returns serves as the effect's cleanup, so it runs when the screen loses focus or
  // unmounts.
  useEffect(() => (isFocused ? state.enter() : undefined), [state, isFocused]);
  useEffect(
    () => (isFocused ? subscribeSelectedSpace(() => void state.retryRefresh()) : undefined),
    [state, isFocused],
  );
  useServerReturn(reload);
  useOfflineError(data.addError, () => state.change({ addError: undefined }));
  useOfflineError(data.removeError, () => state.change({ removeError: undefined }));
  // The user may have authorized something in the browser.
  useAppReturn(reload);
  return { ...integrations, data };
}
export type IntegrationsScreenState = ReturnType<typeof useIntegrations>;
