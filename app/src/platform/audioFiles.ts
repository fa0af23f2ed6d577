import { deleteAll, namesIn } from './deviceFiles';

/** File name prefix of clips that are written for playback. */
export const CLIP_PREFIX = 'wemblet-voice-';

/** Folder of expo-audio's recordings. */
const RECORDINGS = 'Audio';

let isCleared = false;

/**
 * Deletes audio files that an earlier, terminated run left in the cache. Call it before writing a
 * file: only the first call deletes anything, when this run has no files yet.
 */
export function clearLeftAudio(): void {
  if (isCleared) return;
  isCleared = true;
  for (const name of namesIn(['cache']))
    if (name === RECORDINGS || name.startsWith(CLIP_PREFIX)) deleteAll(['cache', name]);
}
