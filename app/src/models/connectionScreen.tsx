/*
 * Renders the form that connects a model provider or changes an existing connection. The route
 * carries only a request ID; the stored request behind it goes to a hook, whose controller and
 * state are passed on to one of two forms. Loading starts when the screen gains focus, and the
 * controller rests when focus is lost or the screen unmounts.
 */
import { connectionTitle, selectedModel } from '@wemblix/client/models';
import { OPENAI_COMPATIBLE_PROVIDER_ID } from '@wemblix/schema/models';
import { useIsFocused, useLocalSearchParams, useNavigation } from 'expo-router';
import { useEffect, useEffectEvent, useState } from 'react';
import { ActivityIndicator } from 'react-native';

import { useI18n } from '../appearance/language';
import { isAppInForeground } from '../platform/appForeground';
import { useServerReturn } from '../server/serverReturn';
import { SettingsPage } from '../settings/settingsPage';
import { useOfflineError } from '../ui/offlineError';
import { FormError } from '../ui/settingsRows';
import { CompatibleServerForm } from './compatibleServerForm';
import { Feedback } from './connectionParts';
import { type ModelConnectionRequest, modelConnectionRequest } from './pickerRequests';
import { ProviderForm } from './providerForm';
import { useModelConnection } from './useModelConnection';

/** Connects a provider, or changes its connection, as requested by another screen. */
export function ModelConnection() {
  const { requestId = '' } = useLocalSearchParams<{ requestId?: string }>();
  // A new ID remounts the child, so that no request or form state carries over from the previous
  // one.
  return <RequestedConnection key={requestId} requestId={requestId} />;
}

function RequestedConnection({ requestId }: { requestId: string }) {
  // Read once on mount, so the screen keeps its request even after the store has dropped it.
  const [request] = useState(() => modelConnectionRequest(requestId));
  const { t } = useI18n();
  return (
    <SettingsPage>
      {request ? (
        <Connection request={request} />
      ) : (
        <FormError>{t('Could not load model settings')}</FormError>
      )}
    </SettingsPage>
  );
}

function Connection({ request }: { request: ModelConnectionRequest }) {
  const connection = useModelConnection(request);
  const { controller, state } = connection;
  const isFocused = useIsFocused();
  // Calls the latest load without being a dependency, so the effect below reruns only when the
  // focus or the controller changes.
  const load = useEffectEvent(connection.load);
  useEffect(() => {
    if (!isFocused) return undefined;
    void load();
    // In the background, Android has closed the screen, and the user may still complete the login.
    return () => controller.rest({ keepsLogin: !isAppInForeground() });
  }, [controller, isFocused]);
  useServerReturn(() => void connection.load());
  useOfflineError(state.feedback.error, controller.clearError);

  const navigation = useNavigation();
  const title = connectionTitle(state);
  useEffect(() => {
    if (title) navigation.setOptions({ title });
  }, [navigation, title]);

  // An error ends the spinner although the account is still absent. Otherwise a failed load would
  // spin forever.
  if (!state.me && !state.feedback.error) return <ActivityIndicator />;
  // Without a selected model there is nothing to fill in, so only the feedback shows.
  if (!selectedModel(state)) return <Feedback {...connection} kind="connection" />;
  return state.provider === OPENAI_COMPATIBLE_PROVIDER_ID ? (
    <CompatibleServerForm {...connection} />
  ) : (
    <ProviderForm {...connection} />
  );
}
