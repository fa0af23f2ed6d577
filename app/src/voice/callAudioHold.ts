import { createObservableStore } from '@wemblix/client/state';
import { useSyncExternalStore } from 'react';

const holds = new Set<symbol>();
const busy = createObservableStore(false);

/** Keeps the device's sound for a call until the returned function is called. */
export function holdCallAudio(): () => void {
  const hold = Symbol('CallAudioHold');
  holds.add(hold);
  busy.set(true);
  return () => {
    holds.delete(hold);
    busy.set(holds.size > 0);
  };
}

/** Is the device's sound kept for a call? Samples are silent then, and voices are not chosen. */
export const isCallAudioBusy = (): boolean => busy.getSnapshot();

export const subscribeCallAudio = busy.subscribe;

export const useCallAudioBusy = (): boolean =>
  useSyncExternalStore(subscribeCallAudio, isCallAudioBusy);
