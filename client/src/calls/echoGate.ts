/** How long the microphone still picks up the loudspeaker after playback ends. */
export const PLAYBACK_ECHO_TAIL_MS = 160;
/** How long the device's echo cancellation needs to adapt when the bot begins to speak. */
export const OPENING_ECHO_GUARD_MS = 450;

const OPENING_FLOOR = 0.045;
const FLOOR = 0.025;
/** The part of the loudspeaker's level that may reach the microphone as an echo. */
const SPEAKER_RATIO = 0.28;
const FRAMES_TO_PASS = 2;

/** Returns the level (root mean square) of 16-bit samples, from 0 to 1. */
export function pcmInt16Rms(bytes: Uint8Array): number {
  const count = Math.floor(bytes.length / 2);
  if (count === 0) return 0;
  const samples = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  let sum = 0;
  for (let place = 0; place < count; place += 1)
    sum += (samples.getInt16(2 * place, true) / 32_768) ** 2;
  return Math.sqrt(sum / count);
}

export interface PlaybackEcho {
  playbackActive: boolean;
  sincePlaybackEndedMs: number;
  sinceFirstAudioMs: number;
  micRms: number;
  speakerRms: number;
  /** The number of consecutive frames that were loud enough so far. */
  consecutiveAbove: number;
}

/** Gates microphone frames that contain only the bot's echo. The user must be louder for two frames in a row. */
export function shouldGatePlaybackEcho(echo: PlaybackEcho): {
  gate: boolean;
  nextConsecutiveAbove: number;
} {
  if (!echo.playbackActive && echo.sincePlaybackEndedMs >= PLAYBACK_ECHO_TAIL_MS)
    return { gate: false, nextConsecutiveAbove: 0 };
  const isOpening = echo.sinceFirstAudioMs >= 0 && echo.sinceFirstAudioMs < OPENING_ECHO_GUARD_MS;
  const threshold = Math.max(isOpening ? OPENING_FLOOR : FLOOR, echo.speakerRms * SPEAKER_RATIO);
  if (!(echo.micRms >= threshold)) return { gate: true, nextConsecutiveAbove: 0 };
  const nextConsecutiveAbove = echo.consecutiveAbove + 1;
  return { gate: nextConsecutiveAbove < FRAMES_TO_PASS, nextConsecutiveAbove };
}
