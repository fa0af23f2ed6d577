import { deleteAll, namesIn } from './deviceFiles';

/** Clips to be played are written under this name, followed by their own. */
export const CLIP_PREFIX = 'wemblet-voice-';

/** Where the device's recorder puts its files. */
const RECORDINGS = 'Audio';

let isCleared = false;

/**
 * Deletes what an app that was killed left behind of its sounds. Call it before every new file: only the
 * first call does something, when none of this run exists yet.
 */
export function clearLeftAudio(): void {
  if (isCleared) return;
  isCleared = true;
  for (const name of namesIn(['cache']))
    if (name === RECORDINGS || name.startsWith(CLIP_PREFIX)) deleteAll(['cache', name]);
}
