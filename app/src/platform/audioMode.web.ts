import type { AudioUse } from './audioMode';

/** Browsers decide by themselves how sounds live together. */
export const beginAudioUse =
  async (_kind: AudioUse): Promise<() => Promise<void>> =>
  async () => {};
