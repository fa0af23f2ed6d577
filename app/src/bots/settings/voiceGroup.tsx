/*
 * Shows the voice settings of a bot, depending on where the device's own speech synthesis is used.
 * The routes for reading aloud and for calls are loaded first; the call voice picker appears if
 * calls do not use the device, and the device voice row if reading does. The switch for reading
 * aloud edits the draft, whereas a device voice is saved as soon as it is chosen.
 */
import { voiceLabel } from '@wemblix/client/voice';
import { useEffect, useState, useSyncExternalStore } from 'react';
import { Text } from 'react-native';

import { useI18n } from '../../appearance/language';
import { useThemedStyles } from '../../appearance/theme';
import { useServerRead } from '../../server/serverRead';
import { MenuPicker } from '../../ui/menuPicker';
import { Touchable } from '../../ui/touchable';
import { useCallAudioBusy } from '../../voice/callAudioHold';
import { loadDeviceVoiceEnabled } from '../../voice/speechRoute';
import { CallVoicePicker } from '../../voice/voiceSamples';
import type { BotForm } from './botForm';
import { createDeviceVoiceChoice } from './deviceVoiceChoice';
import { createBoxStyles, SettingsBox, SwitchRow } from './settingsBox';

/** Resolves to the cases in which the device's own speech synthesis is used. */
async function loadDeviceRoutes() {
  const [reading, calls] = await Promise.all([
    loadDeviceVoiceEnabled(),
    loadDeviceVoiceEnabled('call'),
  ]);
  return { reading, calls };
}

export function VoiceGroup(form: BotForm) {
  const { t } = useI18n();
  const { bot, call, draft, edit } = form;
  const { data: onDevice, error } = useServerRead(['deviceRoutes'], loadDeviceRoutes);
  // While the routes are loading or after an error, both voice rows stay hidden and only the
  // switch is shown, so no picker appears for a route that is not in use.
  const isKnown = onDevice !== undefined && !error;
  return (
    <SettingsBox label={t('Voice')}>
      {isKnown && !onDevice.calls && <CallVoicePicker botId={bot.id} call={call} />}
      <SwitchRow
        label={t('Read replies aloud')}
        value={draft.autoSpeak}
        onChange={(autoSpeak) => edit({ autoSpeak })}
      />
      {isKnown && onDevice.reading && <DeviceVoiceRow {...form} />}
    </SettingsBox>
  );
}

function DeviceVoiceRow({ bot, runAlongside }: BotForm) {
  const { t } = useI18n();
  const styles = useThemedStyles(createBoxStyles);
  const isCalling = useCallAudioBusy();
  // The initializer runs once per mount, so all renders subscribe to the same object instead of
  // creating a new one each time.
  const [choice] = useState(() => createDeviceVoiceChoice(bot.id));
  const { voices, current, hasFailed } = useSyncExternalStore(choice.subscribe, choice.getSnapshot);
  // `void` drops the promise, because an effect may return only a cleanup function.
  useEffect(() => void choice.load(), [choice]);
  // Here the return value is kept: React calls it as cleanup when the row unmounts.
  useEffect(() => choice.followCalls(), [choice]);

  const label = t('Device voice');
  // A chosen voice that is not among the loaded ones is shown as the default.
  const selected = voices.find(({ identifier }) => identifier === current);
  const shown = selected ? voiceLabel(selected) : t('Default');
  // A menu is offered only if there is a real choice. It is disabled while a call holds the audio.
  if (voices.length > 1)
    return (
      <MenuPicker
        plain
        label={label}
        choices={voices.map((voice) => ({ key: voice.identifier, label: voiceLabel(voice) }))}
        value={current}
        placeholder={t('Default')}
        disabled={isCalling}
        onChange={(voice) =>
          void runAlongside(() => choice.choose(voice, bot.name), t('Could not save that voice'))
        }
      />
    );
  const content = (
    <>
      <Text style={[styles.text, styles.grow]}>{label}</Text>
      <Text style={[styles.text, hasFailed ? styles.destructive : styles.muted]}>
        {hasFailed ? t('Could not load voices') : shown}
      </Text>
    </>
  );
  // With at most one voice the row is plain text. After a failed load it becomes a button, and
  // pressing it loads the voices again.
  return (
    <Touchable
      role={hasFailed ? 'button' : 'none'}
      accessibilityLabel={label}
      disabled={!hasFailed}
      onPress={() => choice.load()}
      style={styles.row}
    >
      {content}
    </Touchable>
  );
}
