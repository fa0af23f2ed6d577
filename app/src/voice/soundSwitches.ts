/*
 * Loads and saves the two sound switches within the store of the voice settings. A choice shows at
 * once and is reverted if it can't be saved. Reads and choices can overlap, so a counter and a
 * flag keep an outdated read from replacing a newer choice.
 */
import { errorText } from '@wemblix/client/server';
import type { ObservableStore } from '@wemblix/client/state';
import { t } from '@wemblix/i18n';

import { isCallAudioBusy } from './callAudioHold';
import { playCallCue } from './callSounds';
import {
  loadCallSoundsEnabled,
  loadWaitSoundEnabled,
  saveCallSoundsEnabled,
  saveWaitSoundEnabled,
} from './soundPreferences';
import type { VoiceSettingsState } from './voiceSettingsState';

type Sound = 'callSounds' | 'waitSound';

/** The sounds of calls, switched on and off within the voice settings. */
export function createSoundSwitches(store: ObservableStore<VoiceSettingsState>) {
  /** Raised by each choice: what was read before it no longer counts. */
  let choices = 0;
  let isSaving = false;
  const update = (changes: Partial<VoiceSettingsState>) =>
    store.update((state) => ({ ...state, ...changes }));

  async function show(): Promise<void> {
    const choicesBefore = choices;
    const sounds = await Promise.allSettled([loadCallSoundsEnabled(), loadWaitSoundEnabled()]);
    // Example: a read starts during a save, when `choices` is 1, and gets the old value. The end
    // of the save raises it to 2, so the read is dropped. `isSaving` covers reads that finish
    // before the save does.
    if (isSaving || choices !== choicesBefore) return;
    const [callSounds, waitSound] = sounds.map((sound) =>
      sound.status === 'fulfilled' ? sound.value : undefined,
    );
    // A sound that failed to load becomes undefined, which blocks its switch but not the other
    // one.
    update({ callSounds, waitSound });
    const failed = sounds.find((sound) => sound.status === 'rejected');
    if (failed)
      update({ actionError: errorText(failed.reason, t('Could not load voice settings')) });
  }

  async function choose(
    sound: Sound,
    enabled: boolean,
    save: (enabled: boolean) => Promise<void>,
  ): Promise<boolean> {
    // One save at a time, for both sounds together. A value that hasn't loaded can't be switched.
    if (isSaving || store.getSnapshot()[sound] === undefined) return false;
    isSaving = true;
    choices += 1;
    update({ [sound]: enabled });
    try {
      await save(enabled);
      return true;
    } catch {
      update({ [sound]: !enabled, actionError: t('Could not save that preference') });
      return false;
    } finally {
      isSaving = false;
      choices += 1;
    }
  }

  return {
    show,
    async switchCallSounds(enabled: boolean): Promise<void> {
      const isSaved = await choose('callSounds', enabled, saveCallSoundsEnabled);
      // Plays a sample, but not into a running call.
      if (isSaved && enabled && !isCallAudioBusy()) playCallCue('start').catch(() => {});
    },
    async switchWaitSound(enabled: boolean): Promise<void> {
      await choose('waitSound', enabled, saveWaitSoundEnabled);
    },
  };
}
