import { createObservableStore } from '@wemblix/client/state';
import type { DeviceVoice } from '@wemblix/client/voice';
import { t } from '@wemblix/i18n';

import { isCallAudioBusy, subscribeCallAudio } from '../../voice/callAudioHold';
import { deviceSpeech, deviceVoices, setVoiceForBot, voiceForBot } from '../../voice/deviceVoices';
import { stopVoicePlayback } from '../../voice/speechEngine';

interface DeviceVoiceState {
  voices: readonly DeviceVoice[];
  /** The identifier of the bot's voice. */
  current?: string;
  hasFailed: boolean;
}

/** Selects the device voice that reads a bot's replies. */
export function createDeviceVoiceChoice(botId: string) {
  const store = createObservableStore<DeviceVoiceState>({ voices: [], hasFailed: false });
  let stored: string | undefined;
  /** Number of the latest choice. Earlier ones are ignored. */
  let choices = 0;
  let stopPreview: (() => void) | undefined;

  async function preview(text: string, voice: string, isCurrent: () => boolean) {
    const speech = await deviceSpeech();
    if (!isCurrent()) return;
    await speech.stop();
    if (!isCurrent()) return;
    const stop = () => void speech.stop();
    stopPreview = stop;
    try {
      await speech.speak(text, voice);
    } finally {
      if (stopPreview === stop) stopPreview = undefined;
    }
  }

  return {
    subscribe: store.subscribe,
    getSnapshot: store.getSnapshot,

    async load(): Promise<void> {
      const choicesBefore = choices;
      try {
        const [voices, voice] = await Promise.all([deviceVoices(), voiceForBot(botId)]);
        if (choices !== choicesBefore) return;
        stored = voice;
        store.set({ voices, current: voice, hasFailed: false });
      } catch {
        store.update(({ current }) => ({ voices: [], current, hasFailed: true }));
      }
    },

    /** Saves the voice and plays a preview. Rejects if saving fails. */
    async choose(voice: string, botName: string): Promise<void> {
      if (isCallAudioBusy()) return;
      stopVoicePlayback();
      choices += 1;
      const choice = choices;
      const isLatest = () => choice === choices;
      store.update((state) => ({ ...state, current: voice }));
      try {
        await setVoiceForBot(botId, voice);
      } catch (error) {
        if (!isLatest()) return;
        store.update((state) => ({ ...state, current: stored }));
        throw new Error(t('Could not save that voice'), { cause: error });
      }
      stored = voice;
      const name = botName.trim();
      const text = name ? t("Hi, I'm {name}.", { name }) : t("Hi, this is how I'll sound.");
      // The voice is saved even if the preview fails.
      await preview(text, voice, () => isLatest() && !isCallAudioBusy()).catch(() => {});
    },

    /** Stops the preview when a call begins, and when the returned function is called. */
    followCalls(): () => void {
      const unsubscribe = subscribeCallAudio(() => {
        if (isCallAudioBusy()) stopPreview?.();
      });
      return () => {
        choices += 1;
        stopPreview?.();
        unsubscribe();
      };
    },
  };
}
