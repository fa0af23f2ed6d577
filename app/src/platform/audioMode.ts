import { createSerialQueue } from '@wemblix/client/state';

// The device has a single audio mode, and `setAudioModeAsync` resets each option that is left out.
// So callers register what they need for as long as they need it, and the mode is derived from all
// registrations.

export interface AudioUse {
  recording?: boolean;
  /** Continues while another app is in the foreground. */
  background?: boolean;
  /** Muted by the phone's silent mode. */
  obeysSilence?: boolean;
  /** Pauses the music of other apps. */
  exclusive?: boolean;
}

const uses = new Set<AudioUse>();
const inTurn = createSerialQueue();

const applyAudioMode = () =>
  inTurn(async () => {
    const { setAudioModeAsync } = await import('expo-audio');
    const running = [...uses];
    const allowsRecording = running.some(({ recording }) => recording);
    const shouldPlayInBackground = running.some(({ background }) => background);
    const playsInSilentMode = !running.some(({ obeysSilence }) => obeysSilence);
    const isExclusive = running.some(({ exclusive }) => exclusive);
    await setAudioModeAsync({
      playsInSilentMode,
      interruptionMode: isExclusive ? 'doNotMix' : 'mixWithOthers',
      shouldRouteThroughEarpiece: false,
      allowsRecording,
      shouldPlayInBackground,
      // Would need a foreground service, without which no recording starts.
      allowsBackgroundRecording: false,
    });
  });

/** Registers a use of the device's audio. Call the returned function when the use ends. */
export async function beginAudioUse(kind: AudioUse): Promise<() => Promise<void>> {
  const use = { ...kind };
  const end = async () => {
    if (uses.delete(use)) await applyAudioMode();
  };
  uses.add(use);
  try {
    await applyAudioMode();
  } catch (failure) {
    uses.delete(use);
    throw failure;
  }
  return end;
}
