/*
 * Shows the voice settings and decides which parts are visible and when they can be used. The
 * route's parameter becomes a target, `useVoiceSettings` supplies state and actions for it, and
 * the rows call those actions. The device row, the sample button and the sound switches appear for
 * the account alone. The provider form is shown once it is known that the device itself does not
 * speak.
 */
import { type SettingsTarget, settingsTarget } from '@wemblix/client/spaces';
import { OPENAI_COMPATIBLE_PROVIDER_ID } from '@wemblix/schema/models';
import { useLocalSearchParams } from 'expo-router';
import { ActivityIndicator } from 'react-native';

import { useI18n } from '../appearance/language';
import { confirmInAlert } from '../platform/alerts';
import { SettingsPage } from '../settings/settingsPage';
import { NativeActionButton } from '../ui/actionButton';
import { FormError, LoadFailure, SettingsGroup } from '../ui/settingsRows';
import { useCallAudioBusy } from './callAudioHold';
import { SoundSwitches } from './soundSwitches';
import { ChoiceRow, VoiceProviderForm } from './voiceProviderForm';
import { useVoiceSettings } from './voiceSettings';

/** The voice settings of the space in the route, or else of the account. */
export function VoiceSettings() {
  const { spaceId } = useLocalSearchParams();
  const target = settingsTarget(spaceId);
  // The key remounts the screen when the space changes, so a choice or key typed for one target is
  // not carried over to another.
  return <TargetVoice key={target.scope === 'space' ? target.spaceId : ''} target={target} />;
}

function TargetVoice({ target }: { target: SettingsTarget }) {
  const { t } = useI18n();
  const settings = useVoiceSettings(target);
  const isCalling = useCallAudioBusy();
  const { catalog, status, byDevice, busy, loading, error } = settings;
  const isAccount = target.scope === 'account';
  // `byDevice` is undefined until the device preference has loaded or failed to. Until then the
  // rows stay locked, since `toggleDevice` would negate an unknown value. For a space it is false
  // from the start.
  const isLocked = isCalling || busy || byDevice === undefined;
  // A self-hosted connection can exist while the catalog does not list its provider. It then has
  // no row to select, so a separate button offers to disconnect it. The catalog and connections
  // load together, so the button does not flash up before they arrive.
  const hasHiddenServer =
    !catalog.some(({ id }) => id === OPENAI_COMPATIBLE_PROVIDER_ID) &&
    settings.connectionOf(OPENAI_COMPATIBLE_PROVIDER_ID);
  const disconnectHiddenServer = async () => {
    const title = t('Disconnect Self-hosted');
    if (await confirmInAlert({ title, confirm: t('Disconnect'), destructive: true }))
      await settings.disconnect(OPENAI_COMPATIBLE_PROVIDER_ID);
  };
  // An error appears above the settings once a status has loaded. Without a status, it gives way
  // to a failure message with a retry, but not while loading. Comparing `byDevice` with true and
  // false keeps the rows unselected while it is undefined.
  return (
    <SettingsPage>
      {loading && <ActivityIndicator />}
      {error && status && <FormError>{error}</FormError>}
      {error && !status && !loading && (
        <LoadFailure message={error} onRetry={() => settings.reload()} />
      )}
      <SettingsGroup accessibilityLabel={t('Voice')}>
        {isAccount && (
          <ChoiceRow
            title={t('This device')}
            isChosen={byDevice === true}
            disabled={isLocked}
            onPress={settings.toggleDevice}
          />
        )}
        {catalog.map(({ id, name }) => (
          <ChoiceRow
            key={id}
            title={name}
            isChosen={byDevice === false && id === settings.provider}
            disabled={isLocked}
            onPress={() => settings.chooseProvider(id)}
          />
        ))}
      </SettingsGroup>
      {isAccount && hasHiddenServer && (
        <NativeActionButton
          label={t('Disconnect Self-hosted')}
          prominence="quiet"
          disabled={busy}
          onPress={() => void disconnectHiddenServer()}
        />
      )}
      {byDevice === false && <VoiceProviderForm settings={settings} isAccount={isAccount} />}
      {isAccount && (byDevice || status?.ready) && (
        <NativeActionButton
          label={t('Hear a sample')}
          prominence="secondary"
          fill
          disabled={isCalling || busy}
          onPress={() => void settings.hearSample()}
        />
      )}
      {isAccount && <SoundSwitches />}
    </SettingsPage>
  );
}
