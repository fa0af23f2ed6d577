import type { AudioUse } from './audioMode';

/** Browsers have no audio mode. */
export const beginAudioUse =
  async (_kind: AudioUse): Promise<() => Promise<void>> =>
  async () => {};
