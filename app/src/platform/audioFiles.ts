import { deleteAll, namesIn } from './deviceFiles';

/** File name prefix of clips that are written for playback. */
export const CLIP_PREFIX = 'wemblet-voice-';

/** Recordings of expo-audio, and empty files of speech recognition. */
const LEFTOVERS = /^(Audio$|temp_.*\.pcm$)/;

let isCleared = false;

/**
 * Deletes audio files that an earlier, terminated run left in the cache. Call it before writing a
 * file: only the first call deletes anything, when this run has no files yet.
 */
export function clearLeftAudio(): void {
  if (isCleared) return;
  isCleared = true;
  for (const name of namesIn(['cache']))
    if (LEFTOVERS.test(name) || name.startsWith(CLIP_PREFIX)) deleteAll(['cache', name]);
}
