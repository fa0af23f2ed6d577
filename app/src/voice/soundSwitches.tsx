/*
 * Renders the switches for call sounds and the waiting sound. Each gets its value from
 * `useDevicePreference`, and both share one busy action and one place for errors.
 */
import { useI18n } from '../appearance/language';
import { useBusyAction } from '../ui/busyAction';
import { SettingsGroup } from '../ui/settingsRows';
import { SettingsSwitch } from '../ui/switch';
import { isCallAudioBusy } from './callAudioHold';
import { playCallCue } from './callSounds';
import { useDevicePreference } from './devicePreference';
import {
  loadCallSoundsEnabled,
  loadWaitSoundEnabled,
  saveCallSoundsEnabled,
  saveWaitSoundEnabled,
} from './soundPreferences';

export function SoundSwitches() {
  const { t } = useI18n();
  const { error, run } = useBusyAction();
  const callSounds = useDevicePreference('callSounds', {
    load: loadCallSoundsEnabled,
    async save(enabled) {
      await saveCallSoundsEnabled(enabled);
      // Runs only after a successful save. The cue is not awaited and its errors are dropped, so a
      // failed sample isn't reported as a failed save.
      if (enabled && !isCallAudioBusy()) playCallCue('start').catch(() => {});
    },
  });
  const waitSound = useDevicePreference('waitSound', {
    load: loadWaitSoundEnabled,
    save: saveWaitSoundEnabled,
  });
  // Until the value has loaded, the switch appears off and is disabled.
  const control = ({ value, choose }: typeof callSounds) => ({
    value: value ?? false,
    disabled: value === undefined,
    // `choose` rejects if saving fails, so it goes through `run` rather than being called
    // directly.
    onChange: (enabled: boolean) => void run(() => choose(enabled)),
  });
  return (
    <SettingsGroup error={error ?? callSounds.error ?? waitSound.error}>
      <SettingsSwitch label={t('Call sounds')} {...control(callSounds)} />
      <SettingsSwitch label={t('Waiting sound')} {...control(waitSound)} />
    </SettingsGroup>
  );
}
