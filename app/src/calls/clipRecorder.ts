import { abortableDelay } from '@wemblix/client/server';
import { t } from '@wemblix/i18n';

import {
  type AudioRecorder,
  type RecordedClip,
  requestMicrophone,
  startAudioRecorder,
} from '../platform/audioRecorder';
import { ExpectedTurnFailure } from './turnFailure';

const METERING_MS = 200;
/** In dB below the loudest sound. */
const SPEECH_LEVEL = -35;
const ENDING_SILENCE_MS = 1200;
const LONGEST_CLIP_MS = 30_000;

/** Records what the user says, until they fall silent. Null when they said nothing. */
export async function recordClip(signal: AbortSignal): Promise<RecordedClip | null> {
  if (signal.aborted) return null;
  const isAllowed = await requestMicrophone();
  if (signal.aborted) return null;
  if (!isAllowed) throw new ExpectedTurnFailure(t('Allow microphone access to call a bot.'));
  const recorder = await startAudioRecorder();
  try {
    const hasSpoken = await untilSilence(recorder, signal);
    return hasSpoken && !signal.aborted ? await recorder.finish() : null;
  } finally {
    await recorder.discard();
  }
}

/** Resolves once the clip is over, to whether anything was said in it. */
async function untilSilence(recorder: AudioRecorder, signal: AbortSignal): Promise<boolean> {
  let hasLevels = false;
  let hasSpoken = false;
  let silenceMs = 0;
  for (let length = 0; length < LONGEST_CLIP_MS; length += METERING_MS) {
    await abortableDelay(METERING_MS, signal);
    if (signal.aborted) return false;
    const level = recorder.level();
    hasLevels ||= level !== undefined;
    // A device without levels may hear anything. One that gives no more of them has paused.
    const isSpeech = level === undefined ? !hasLevels : level > SPEECH_LEVEL;
    hasSpoken ||= isSpeech;
    silenceMs = isSpeech ? 0 : silenceMs + METERING_MS;
    if (hasSpoken && silenceMs >= ENDING_SILENCE_MS) break;
  }
  return hasSpoken;
}
