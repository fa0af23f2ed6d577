import { createObservableStore } from '@wemblix/client/state';
import { useSyncExternalStore } from 'react';

const holds = new Set<symbol>();
const busy = createObservableStore(false);

/** Reserves the device's audio for a call until the returned function is called. */
export function holdCallAudio(): () => void {
  const hold = Symbol('CallAudioHold');
  holds.add(hold);
  busy.set(true);
  return () => {
    holds.delete(hold);
    busy.set(holds.size > 0);
  };
}

/** True while the audio is reserved for a call. Samples can't be played then, nor voices chosen. */
export const isCallAudioBusy = (): boolean => busy.getSnapshot();

export const subscribeCallAudio = busy.subscribe;

export const useCallAudioBusy = (): boolean =>
  useSyncExternalStore(subscribeCallAudio, isCallAudioBusy);
