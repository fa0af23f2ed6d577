import { useIsFocused } from 'expo-router';
import { useEffect, useState, useSyncExternalStore } from 'react';
import { useServerReturn } from '../server/serverReturn';
import { subscribeSelectedSpace } from '../session/spaceSelection';
import { useAppReturn } from '../settings/appReturn';
import { useOfflineError } from '../ui/offlineError';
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
  const reload = () => void state.retryRefresh();
  useEffect(() => (isFocused ? state.enter() : undefined), [state, isFocused]);
  useEffect(
    () => (isFocused ? subscribeSelectedSpace(() => void state.retryRefresh()) : undefined),
    [state, isFocused],
  );
  useServerReturn(reload);
  useOfflineError(data.addError, () => state.change({ addError: undefined }));
  useOfflineError(data.removeError, () => state.change({ removeError: undefined }));
  // From the browser, where the user has signed in to something.
  useAppReturn(reload);
  return { ...integrations, data };
}
export type IntegrationsScreenState = ReturnType<typeof useIntegrations>;
