/*
 * Shows the form for the chosen voice provider: its connection, its speech model and its voices.
 * Text and choices live in the `settings` object that the caller passes in; the fields show its
 * values and send edits back to it, and the buttons call its actions. The only state kept here is
 * whether a disconnection is running, for the label of that row. `ChoiceRow` is exported for other
 * lists with one chosen row.
 */
import { DEFAULT_COMPATIBLE_STT_MODEL, DEFAULT_COMPATIBLE_TTS_MODEL } from '@wemblix/schema/models';
import { useState } from 'react';
import { Keyboard, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { confirmInAlert } from '../platform/alerts';
import { NativeActionButton } from '../ui/actionButton';
import { exactInput, FormField } from '../ui/formField';
import { keyInput } from '../ui/secretInput';
import { Checkmark, SettingsGroup, SettingsRow, type SettingsRowProps } from '../ui/settingsRows';
import { useCallAudioBusy } from './callAudioHold';
import type { VoiceForm, VoiceSettingsState } from './voiceSettings';

interface ProviderFormProps {
  settings: VoiceSettingsState;
  /** Providers can be disconnected only for the whole account. */
  isAccount: boolean;
}

/** Not editable during a request, since its result would replace the edits. */
const fieldOf = ({ form, type, busy }: VoiceSettingsState, name: keyof VoiceForm) => ({
  value: form[name],
  editable: !busy,
  // The text is not kept here: it comes back as `value` once `settings` has taken it.
  onChangeText: (text: string) => type(name, text),
});

/** Edits the connection, speech model and voice of the chosen provider. */
export function VoiceProviderForm({ settings, isAccount }: ProviderFormProps) {
  const { t } = useI18n();
  // A call blocks only the choice of a voice. The connection and the speech model depend on `busy`
  // alone.
  const isCalling = useCallAudioBusy();
  // Without a `connection`, no speech model can be chosen or typed here. If the connection names
  // no model, the first in the list is marked: of models A and B, that is A.
  const { entry, connection, voices, voiceId, busy } = settings;
  // Must stay below the hooks, since React needs the same hooks in each render.
  if (!entry) return null;
  return (
    <>
      <Connection settings={settings} isAccount={isAccount} />
      {connection && entry.speechModels && (
        <SettingsGroup label={t('Speech model')}>
          {entry.speechModels.map(({ id, label }, index) => (
            <ChoiceRow
              key={id}
              role="radio"
              title={label}
              isChosen={connection.speechModel ? id === connection.speechModel : index === 0}
              disabled={busy}
              onPress={() => settings.chooseSpeechModel(id)}
            />
          ))}
        </SettingsGroup>
      )}
      {connection && settings.takesTypedModel && (
        <FormField
          title={t('Speech model')}
          {...exactInput}
          placeholder={t('Optional')}
          {...fieldOf(settings, 'speechModel')}
          onBlur={settings.saveTypedModel}
          onSubmitEditing={settings.saveTypedModel}
        />
      )}
      <SettingsGroup accessibilityLabel={t('Voice')}>
        {voices.map(({ id, label, description }) => (
          <ChoiceRow
            key={id}
            title={label}
            detail={description}
            isChosen={id === voiceId}
            disabled={isCalling || busy}
            onPress={() => settings.chooseVoice(id)}
          />
        ))}
      </SettingsGroup>
    </>
  );
}

function Connection({ settings, isAccount }: ProviderFormProps) {
  const { t } = useI18n();
  const { provider, entry, connection, isSelfHosted, busy } = settings;
  // `busy` covers any request of the settings, so it can't tell whether the row should read
  // "Disconnecting…".
  const [isDisconnecting, setDisconnecting] = useState(false);
  // A keyless provider has no key field and, once connected, no connect button either, as there is
  // no key to replace.
  const isKeyless = entry?.keyless ?? false;
  // Used only if the provider is not self-hosted; for a self-hosted one the key is optional and
  // the placeholder says so.
  const keyPlaceholder = connection ? t('Paste a replacement key') : t('Paste your API key');
  // For a self-hosted provider the same button also submits the address and the models, so
  // "Replace key" would be too narrow.
  const replaceLabel = isSelfHosted ? t('Reconnect') : t('Replace key');
  const disconnect = async () => {
    // Falls back to the provider's id if there is no entry with a name.
    const title = t('Disconnect {name}?', { name: entry?.name ?? provider });
    // If the user declines, nothing has changed yet: the label switches only after the
    // confirmation.
    if (!(await confirmInAlert({ title, confirm: t('Disconnect'), destructive: true }))) return;
    setDisconnecting(true);
    await settings.disconnect(provider);
    setDisconnecting(false);
  };
  return (
    <View style={{ gap: 16 }}>
      {isSelfHosted && (
        <FormField
          title={t('Server URL')}
          {...exactInput}
          inputMode="url"
          placeholder="http://192.168.1.10:8880/v1"
          {...fieldOf(settings, 'baseUrl')}
        />
      )}
      {!isKeyless && (
        <FormField
          title={t('API key')}
          {...keyInput}
          placeholder={isSelfHosted ? t('Optional') : keyPlaceholder}
          {...fieldOf(settings, 'apiKey')}
        />
      )}
      {isSelfHosted && (
        <>
          <FormField
            title={t('Speech model')}
            {...exactInput}
            placeholder={DEFAULT_COMPATIBLE_TTS_MODEL}
            {...fieldOf(settings, 'ttsModel')}
          />
          <FormField
            title={t('Transcription model')}
            {...exactInput}
            placeholder={DEFAULT_COMPATIBLE_STT_MODEL}
            {...fieldOf(settings, 'sttModel')}
          />
        </>
      )}
      {!(isKeyless && connection) && (
        <NativeActionButton
          label={connection ? replaceLabel : t('Connect')}
          prominence={connection ? 'secondary' : 'primary'}
          fill
          disabled={busy || !settings.canConnect}
          onPress={() => {
            // Closes the keyboard first, so that it doesn't cover the form while the request runs.
            Keyboard.dismiss();
            void settings.connect();
          }}
        />
      )}
      {isAccount && connection && (
        <SettingsGroup>
          <SettingsRow
            title={isDisconnecting ? t('Disconnecting…') : t('Disconnect')}
            destructive
            disabled={busy}
            dimmed={busy}
            onPress={() => void disconnect()}
          />
        </SettingsGroup>
      )}
    </View>
  );
}

interface ChoiceRowProps extends SettingsRowProps {
  /**
   * Also sets the accessibility state: `aria-checked` for a row with the role "radio",
   * `aria-selected` for others. The row is dimmed whenever it is disabled, whatever `dimmed` the
   * caller passes.
   */
  isChosen: boolean;
}

/** A row with a check mark if it is chosen. */
export const ChoiceRow = ({ isChosen, ...row }: ChoiceRowProps) => (
  <SettingsRow
    {...row}
    {...(row.role === 'radio' ? { 'aria-checked': isChosen } : { 'aria-selected': isChosen })}
    mark={isChosen && <Checkmark />}
    dimmed={row.disabled ?? false}
  />
);
