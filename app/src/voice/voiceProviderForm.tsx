import { DEFAULT_COMPATIBLE_STT_MODEL, DEFAULT_COMPATIBLE_TTS_MODEL } from '@wemblix/schema/models';
import { Keyboard, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { NativeActionButton } from '../ui/actionButton';
import { exactInput, FormField } from '../ui/formField';
import { secretInput } from '../ui/secretInput';
import { Checkmark, SettingsGroup, SettingsRow } from '../ui/settingsRows';
import { useCallAudioBusy } from './callAudioHold';
import type { VoiceSettingsController } from './voiceSettings';
import {
  canConnect,
  chosenEntry,
  connectionOf,
  isSelfHosted,
  takesTypedModel,
  type VoiceForm,
  type VoiceSettingsState,
} from './voiceSettingsState';

interface ProviderFormProps {
  settings: VoiceSettingsController;
  state: VoiceSettingsState;
  /** Only there can a provider be disconnected. */
  isAccount: boolean;
}

/** The connection of the chosen provider, its speech model and its voices. */
export function VoiceProviderForm({ settings, state, isAccount }: ProviderFormProps) {
  const { t } = useI18n();
  const isCalling = useCallAudioBusy();
  const entry = chosenEntry(state);
  if (!entry) return null;

  const { provider, voices, voiceId, action } = state;
  const connection = connectionOf(state, provider);
  const isBusy = action !== undefined;
  return (
    <>
      <Connection settings={settings} state={state} isAccount={isAccount} />
      {connection && <SpeechModel settings={settings} state={state} />}
      <SettingsGroup accessibilityLabel={t('Voice')}>
        {voices.map(({ id, label, description }) => (
          <SettingsRow
            key={id}
            title={label}
            detail={description}
            aria-selected={id === voiceId}
            trailing={id === voiceId && <Checkmark />}
            disabled={isCalling || isBusy}
            dimmed={isCalling || isBusy}
            onPress={() => void settings.chooseVoice(id)}
          />
        ))}
      </SettingsGroup>
    </>
  );
}

function Connection({ settings, state, isAccount }: ProviderFormProps) {
  const { t } = useI18n();
  const { provider = '', action, form } = state;
  const connection = connectionOf(state, provider);
  const isKeyless = chosenEntry(state)?.keyless ?? false;
  const selfHosted = isSelfHosted(provider);
  const isBusy = action !== undefined;
  const field = (name: keyof VoiceForm) => ({
    value: form[name],
    onChangeText: (text: string) => settings.type(name, text),
  });
  const keyPlaceholder = connection ? t('Paste a replacement key') : t('Paste your API key');
  const replaceLabel = selfHosted ? t('Reconnect') : t('Replace key');
  return (
    <View style={{ gap: 16 }}>
      {selfHosted && (
        <FormField
          title={t('Server URL')}
          {...exactInput}
          inputMode="url"
          placeholder="http://192.168.1.10:8880/v1"
          {...field('baseUrl')}
        />
      )}
      {!isKeyless && (
        <FormField
          title={t('API key')}
          {...secretInput}
          placeholder={selfHosted ? t('Optional') : keyPlaceholder}
          {...field('apiKey')}
        />
      )}
      {selfHosted && (
        <>
          <FormField
            title={t('Speech model')}
            {...exactInput}
            placeholder={DEFAULT_COMPATIBLE_TTS_MODEL}
            {...field('ttsModel')}
          />
          <FormField
            title={t('Transcription model')}
            {...exactInput}
            placeholder={DEFAULT_COMPATIBLE_STT_MODEL}
            {...field('sttModel')}
          />
        </>
      )}
      {!(isKeyless && connection) && (
        <NativeActionButton
          label={connection ? replaceLabel : t('Connect')}
          prominence={connection ? 'secondary' : 'primary'}
          fill
          disabled={isBusy || !canConnect(state)}
          onPress={() => {
            Keyboard.dismiss();
            void settings.connect();
          }}
        />
      )}
      {isAccount && connection && (
        <SettingsGroup>
          <SettingsRow
            title={action === 'disconnect' ? t('Disconnecting…') : t('Disconnect')}
            destructive
            disabled={isBusy}
            dimmed={isBusy}
            onPress={() => void settings.disconnect(provider)}
          />
        </SettingsGroup>
      )}
    </View>
  );
}

/** One of the provider's speech models, or the name of any other. */
function SpeechModel({ settings, state }: Omit<ProviderFormProps, 'isAccount'>) {
  const { t } = useI18n();
  const { provider, action, form } = state;
  const models = chosenEntry(state)?.speechModels;
  const isBusy = action !== undefined;
  if (models) {
    const chosen = form.speechModel || models[0]?.id;
    return (
      <SettingsGroup label={t('Speech model')}>
        {models.map(({ id, label }) => (
          <SettingsRow
            key={id}
            role="radio"
            title={label}
            aria-checked={id === chosen}
            trailing={id === chosen && <Checkmark />}
            disabled={isBusy}
            dimmed={isBusy}
            onPress={() => void settings.saveSpeechModel(id)}
          />
        ))}
      </SettingsGroup>
    );
  }
  if (!takesTypedModel(provider)) return null;
  const save = () => void settings.saveSpeechModel(form.speechModel);
  return (
    <FormField
      title={t('Speech model')}
      {...exactInput}
      placeholder={t('Optional')}
      editable={!isBusy}
      value={form.speechModel}
      onChangeText={(text) => settings.type('speechModel', text)}
      onBlur={save}
      onSubmitEditing={save}
    />
  );
}
