/** The loudspeaker is heard for so long after its last sound. */
export const PLAYBACK_ECHO_TAIL_MS = 160;
/** The device has yet to learn its own echo when the bot begins to speak. */
export const OPENING_ECHO_GUARD_MS = 450;

const OPENING_FLOOR = 0.045;
const FLOOR = 0.025;
/** How much of the loudspeaker's level may reach the microphone. */
const SPEAKER_RATIO = 0.28;
const FRAMES_TO_PASS = 2;

/** How loud samples of 16 bits are, from 0 to 1. */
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
  /** How many frames in a row were loud enough so far. */
  consecutiveAbove: number;
}

/** Is a frame of the microphone only the bot's own voice? The user has to be louder, twice in a row. */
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
