/*
 * Lets the user pick a bot's voice for calls and hear samples of voices. The picker reads the
 * catalog from the server, saves a choice with `bots/update` and then changes the loaded catalog
 * to match. Sample buttons share one playback state, in which each recognizes its own sample by an
 * id. Calls take precedence: while one holds the audio, choosing and playing are disabled, and a
 * running sample is stopped.
 */
import { errorText } from '@wemblix/client/server';
import { useEffect, useId, useSyncExternalStore } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { useTheme } from '../appearance/theme';
import { showAlert } from '../platform/alerts';
import type { rpc } from '../server/procedureCall';
import { useServerRead } from '../server/serverRead';
import { NativeActionButton } from '../ui/actionButton';
import { useBusyAction } from '../ui/busyAction';
import { MenuPicker } from '../ui/menuPicker';
import { FormError } from '../ui/settingsRows';
import { NativeSymbol } from '../ui/symbol';
import { Touchable } from '../ui/touchable';
import { isCallAudioBusy, subscribeCallAudio, useCallAudioBusy } from './callAudioHold';
import { voiceSampleText } from './deviceVoices';
import {
  getVoicePlaybackState,
  speakVoiceSample,
  stopVoicePlayback,
  subscribeVoicePlayback,
} from './speechEngine';

/** Loads the voices that a bot can use in calls. */
export const useCallVoiceCatalog = (
  enabled: boolean,
  botId: string | undefined,
  call: typeof rpc,
) =>
  useServerRead(
    ['voice/callCatalog', botId],
    ({ signal }) => call('voice/callCatalog', { botId }, { signal }),
    { enabled },
  );

interface CallVoicePickerProps {
  botId: string;
  call: typeof rpc;
}

/** Selects the bot's voice for calls, and saves it at once. */
export function CallVoicePicker({ botId, call }: CallVoicePickerProps) {
  const { t } = useI18n();
  const { tokens } = useTheme();
  const voices = useCallVoiceCatalog(true, botId, call);
  const catalog = voices.data;
  const isCalling = useCallAudioBusy();
  const { busy, error, run } = useBusyAction();
  const failure = t('Could not save that voice');
  // Replaces the picker only if there is nothing to show. If a later reload fails, the voices
  // already loaded stay usable.
  if (voices.error && !catalog)
    return (
      <NativeActionButton
        label={t('Could not load voices')}
        prominence="secondary"
        icon={{ android: 'refresh' }}
        busy={voices.loading}
        onPress={voices.reload}
      />
    );
  // Also covers the time before the catalog has loaded, when `catalog` is undefined.
  if (catalog?.provider !== 'managed' || catalog.voices.length === 0) return null;

  // Undefined if the saved voice is not in the list. The picker then has no value, and there is no
  // sample button.
  const selected = catalog.voices.find(({ id }) => id === catalog.selectedVoiceId);
  const choose = (voiceId: string) => {
    // Asks for the current state, since a call may have begun after the last render. Choosing the
    // same voice again sends no request.
    if (isCallAudioBusy() || voiceId === selected?.id) return;
    void run(async () => {
      await call('bots/update', { botId, voiceId }).catch(() => {
        // The user sees this translated message instead of the server's error.
        throw new Error(failure);
      });
      // Runs only after the request has succeeded, so a failed save leaves the old voice selected.
      voices.change((current) => ({ ...current, selectedVoiceId: voiceId }));
    });
  };
  return (
    <View style={{ gap: 4 }}>
      <View style={styles.row}>
        <View style={{ flex: 1 }}>
          <MenuPicker
            plain
            label={t('Call voice')}
            choices={catalog.voices.map((voice) => ({ key: voice.id, label: voice.name }))}
            value={selected?.id}
            placeholder=""
            onChange={choose}
            disabled={isCalling || busy}
          />
        </View>
        {selected && (
          <VoiceSampleButton
            key={selected.id}
            voiceId={selected.id}
            name={selected.name}
            callPreview={{ botId }}
          />
        )}
      </View>
      {isCalling && (
        <Text style={{ fontSize: 13, color: tokens.mutedForeground }}>
          {t('You can change the voice after the call.')}
        </Text>
      )}
      {error && <FormError>{error}</FormError>}
    </View>
  );
}

interface VoiceSampleButtonProps {
  voiceId: string;
  name: string;
  /** Makes the sample sound as in a call with this bot. */
  callPreview?: { botId: string };
}

/** Plays or stops a sample of a voice. */
export function VoiceSampleButton({ voiceId, name, callPreview }: VoiceSampleButtonProps) {
  const { t } = useI18n();
  // Identifies this button and not the voice, so two buttons for the same voice don't both show
  // "Stop".
  const id = useId();
  const isCalling = useCallAudioBusy();
  // The snapshot is a boolean, so playback changes that concern other buttons don't render this
  // one again.
  const isPlaying = useSyncExternalStore(subscribeVoicePlayback, () => isSamplePlaying(id));
  useEffect(() => {
    const stop = () => {
      // Playback is shared, so without this check an unmounting button would cut off speech that
      // it didn't start.
      if (isSamplePlaying(id)) stopVoicePlayback();
    };
    // Stops the sample as soon as a call takes the audio. Disabling the button alone would let it
    // play on.
    const unsubscribe = subscribeCallAudio(() => isCallAudioBusy() && stop());
    return () => {
      unsubscribe();
      // Ends the sample when the button goes away. The picker keys its button by voice, so
      // choosing another voice also stops the old sample.
      stop();
    };
  }, [id]);

  async function play() {
    const showError = (message: string) => {
      // A call that interrupts the sample may make it fail, and an alert would then disturb the
      // call.
      if (!isCallAudioBusy()) void showAlert(t('Could not play a sample'), message);
    };
    try {
      const hasVoice = await speakVoiceSample(voiceSampleText(), voiceId, id, callPreview);
      // A false result is not an exception: it is reported as a missing provider, while thrown
      // errors show their own text below.
      if (!hasVoice) showError(t('Connect a voice provider first.'));
    } catch (error) {
      showError(errorText(error, t('Please try again.')));
    }
  }
  return (
    <Touchable
      role="button"
      accessibilityLabel={isPlaying ? t('Stop') : t('Play {name}', { name })}
      disabled={isCalling}
      onPress={() => (isPlaying ? stopVoicePlayback() : play())}
      style={[styles.button, isCalling && styles.disabled]}
    >
      <NativeSymbol android={isPlaying ? 'stop' : 'play'} />
    </Touchable>
  );
}

function isSamplePlaying(id: string): boolean {
  const { status, messageId } = getVoicePlaybackState();
  // Any status except "idle" counts, so a sample that is not yet audible can already be stopped.
  return status !== 'idle' && messageId === id;
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  button: {
    width: 44,
    height: 44,
    borderRadius: 22,
    overflow: 'hidden',
    alignItems: 'center',
    justifyContent: 'center',
  },
  disabled: { opacity: 0.45 },
});
