import { abortableDelay } from '@wemblix/client/server';
import { t } from '@wemblix/i18n';

import {
  type AudioRecorder,
  type RecordedClip,
  startAudioRecorder,
} from '../platform/audioRecorder';
import type { MicrophoneRequest } from './microphoneRequest';
import { ExpectedTurnFailure } from './turnFailure';

const METERING_MS = 200;
/** In dB relative to full scale. */
const SPEECH_LEVEL = -35;
const ENDING_SILENCE_MS = 1200;
const LONGEST_CLIP_MS = 30_000;

/** Records until the user stops speaking. Resolves to null if nothing was said. */
export async function recordClip(
  signal: AbortSignal,
  mayListen: MicrophoneRequest,
): Promise<RecordedClip | null> {
  if (signal.aborted) return null;
  const isAllowed = await mayListen();
  if (signal.aborted) return null;
  if (!isAllowed) throw new ExpectedTurnFailure(t('Allow microphone access to call a bot.'));
  const recorder = await startAudioRecorder();
  try {
    const hasSpoken = await waitForSilence(recorder, signal);
    return hasSpoken && !signal.aborted ? await recorder.finish() : null;
  } finally {
    await recorder.discard();
  }
}

/** Resolves when the user stops speaking, to false if nothing was said. */
async function waitForSilence(recorder: AudioRecorder, signal: AbortSignal): Promise<boolean> {
  let hasLevels = false;
  let hasSpoken = false;
  let silenceMs = 0;
  for (let length = 0; length < LONGEST_CLIP_MS; length += METERING_MS) {
    await abortableDelay(METERING_MS, signal);
    if (signal.aborted) return false;
    const level = recorder.level();
    hasLevels ||= level !== undefined;
    // Devices without level metering: assume speech. If only some levels are missing, assume silence.
    const isSpeech = level === undefined ? !hasLevels : level > SPEECH_LEVEL;
    hasSpoken ||= isSpeech;
    silenceMs = isSpeech ? 0 : silenceMs + METERING_MS;
    if (hasSpoken && silenceMs >= ENDING_SILENCE_MS) break;
  }
  return hasSpoken;
}
