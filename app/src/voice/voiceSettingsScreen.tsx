import { settingsTarget } from '@wemblix/client/spaces';
import { OPENAI_COMPATIBLE_PROVIDER_ID } from '@wemblix/schema/models';
import { useIsFocused, useLocalSearchParams } from 'expo-router';
import { useEffect, useState, useSyncExternalStore } from 'react';
import { ActivityIndicator } from 'react-native';

import { useI18n } from '../appearance/language';
import { useServerReturn } from '../server/serverReturn';
import { SettingsPage } from '../settings/settingsPage';
import { NativeActionButton } from '../ui/actionButton';
import { useOfflineError } from '../ui/offlineError';
import { Checkmark, FormError, LoadFailure, SettingsGroup, SettingsRow } from '../ui/settingsRows';
import { SettingsSwitch } from '../ui/switch';
import { useUnsavedWork } from '../ui/unsavedWork';
import { useCallAudioBusy } from './callAudioHold';
import { VoiceProviderForm } from './voiceProviderForm';
import { createVoiceSettings } from './voiceSettings';
import { canConnect, connectionOf, isFormChanged } from './voiceSettingsState';

/** Who speaks, and with which voice: of the account, or of one space. */
export function VoiceSettings() {
  const params = useLocalSearchParams<{ spaceId?: string }>();
  const { t } = useI18n();
  const [target] = useState(() => settingsTarget(params.spaceId));
  const [settings] = useState(() => createVoiceSettings(target));
  const state = useSyncExternalStore(settings.subscribe, settings.getSnapshot);
  const isCalling = useCallAudioBusy();
  const isFocused = useIsFocused();
  useEffect(() => {
    if (isFocused) void settings.show();
  }, [settings, isFocused]);
  useServerReturn(() => void settings.show());
  useOfflineError(state.actionError, settings.clearError);

  const { catalog, status, provider, byDevice, action, callSounds, waitSound } = state;
  const isAccount = target.scope === 'account';
  const isBusy = action !== undefined;
  useUnsavedWork(
    byDevice === false && !isBusy && isFormChanged(state),
    canConnect(state) ? settings.connect : undefined,
  );
  const isLocked = isCalling || isBusy || byDevice === undefined;
  const error = state.actionError ?? state.loadError;
  const hasHiddenServer =
    !catalog.some(({ id }) => id === OPENAI_COMPATIBLE_PROVIDER_ID) &&
    connectionOf(state, OPENAI_COMPATIBLE_PROVIDER_ID);
  return (
    <SettingsPage>
      {(state.loading || byDevice === undefined) && <ActivityIndicator />}
      {error && status && <FormError>{error}</FormError>}
      {error && !status && <LoadFailure message={error} onRetry={() => void settings.retry()} />}
      <SettingsGroup accessibilityLabel={t('Voice')}>
        {isAccount && (
          <SettingsRow
            title={t('This device')}
            aria-selected={byDevice === true}
            trailing={byDevice && <Checkmark />}
            disabled={isLocked}
            dimmed={isLocked}
            onPress={() => void settings.toggleDevice()}
          />
        )}
        {catalog.map(({ id, name }) => {
          const isChosen = byDevice === false && id === provider;
          return (
            <SettingsRow
              key={id}
              title={name}
              aria-selected={isChosen}
              trailing={isChosen && <Checkmark />}
              disabled={isLocked}
              dimmed={isLocked}
              onPress={() => void settings.chooseProvider(id)}
            />
          );
        })}
      </SettingsGroup>
      {isAccount && hasHiddenServer && (
        <NativeActionButton
          label={t('Disconnect Self-hosted')}
          prominence="quiet"
          disabled={isBusy}
          onPress={() => void settings.disconnect(OPENAI_COMPATIBLE_PROVIDER_ID)}
        />
      )}
      {byDevice === false && (
        <VoiceProviderForm settings={settings} state={state} isAccount={isAccount} />
      )}
      {isAccount && (byDevice || status?.ready) && (
        <NativeActionButton
          label={t('Hear a sample')}
          prominence="secondary"
          fill
          disabled={isCalling || isBusy}
          onPress={() => void settings.hearSample()}
        />
      )}
      {isAccount && (
        <SettingsGroup>
          <SettingsSwitch
            label={t('Call sounds')}
            value={callSounds ?? false}
            disabled={callSounds === undefined}
            onChange={(enabled) => void settings.switchCallSounds(enabled)}
          />
          <SettingsSwitch
            label={t('Waiting sound')}
            value={waitSound ?? false}
            disabled={waitSound === undefined}
            onChange={(enabled) => void settings.switchWaitSound(enabled)}
          />
        </SettingsGroup>
      )}
    </SettingsPage>
  );
}
