/*
 * Stores whether call sounds and the waiting sound are on, each under its own key. Only "off" is
 * ever written.
 */
import { deleteOrEmpty } from '../platform/deleteOrEmpty';
import { readStored, writeStored } from '../platform/secureStore';

export const CALL_SOUNDS_KEY = 'wemblet.call-sounds';
export const WAIT_SOUND_KEY = 'wemblet.wait-sound';

/** Without a stored value, sounds are on. */
const OFF = '0';

/**
 * Anything but "0" counts as on, including a missing or empty entry.
 */
const isOn = async (key: string) => (await readStored(key)) !== OFF;

/**
 * Turning a sound on removes its entry, and rejects if that fails, since the sound would stay off.
 */
async function save(key: string, enabled: boolean) {
  if (!enabled) await writeStored(key, OFF);
  else if (!(await deleteOrEmpty(key))) throw new Error('Could not delete the stored preference');
}

export const loadCallSoundsEnabled = (): Promise<boolean> => isOn(CALL_SOUNDS_KEY);
export const loadWaitSoundEnabled = (): Promise<boolean> => isOn(WAIT_SOUND_KEY);
export const saveCallSoundsEnabled = (enabled: boolean): Promise<void> =>
  save(CALL_SOUNDS_KEY, enabled);
export const saveWaitSoundEnabled = (enabled: boolean): Promise<void> =>
  save(WAIT_SOUND_KEY, enabled);
