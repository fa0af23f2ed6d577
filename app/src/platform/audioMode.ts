import { createSerialQueue } from '@wemblix/client/state';

// The device has one audio mode for the whole app, and forgets each part of it that a change leaves
// out. So nobody sets it: who records or plays on behind other apps says so for as long as it lasts,
// and the mode follows from all of them.

export interface AudioUse {
  recording?: boolean;
  /** It goes on while another app is in front. */
  background?: boolean;
  /** It is not heard on a phone that its user has silenced. */
  obeysSilence?: boolean;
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
    await setAudioModeAsync({
      playsInSilentMode,
      interruptionMode: 'mixWithOthers',
      shouldRouteThroughEarpiece: false,
      allowsRecording,
      shouldPlayInBackground,
      // It would need a service of its own, without which no recording begins.
      allowsBackgroundRecording: false,
    });
  });

/** Prepares the device for a use of its audio. Call what it gives once that has ended. */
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
