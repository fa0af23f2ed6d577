import { PLAYBACK_ECHO_TAIL_MS, pcmInt16Rms, shouldGatePlaybackEcho } from '@wemblix/client/calls';
import { bytesOfBase64 } from '@wemblix/client/text';

import type { LivePlayback } from './livePlayback';

/** How long the microphone picks up the bot's voice after playback, if the device has no echo cancellation. */
const ROOM_TAIL_MS = { caller: 400, computer: 600 };

/** Returns silence of the same length. */
const silenced = (frame: string) => frame.replace(/[^=]/g, 'A');

/** Mutes frames that contain only the bot's own voice, but lets the user speak over it. */
export function createMicrophoneGate(playback: LivePlayback) {
  let consecutiveAbove = 0;
  /** True if the device has echo cancellation; undefined until it reports this. */
  let voiceProcessing: boolean | undefined;

  function isEcho(frame: string): boolean {
    const { playbackActive, sincePlaybackEndedMs, ...echo } = playback.echo();
    const output = playback.output();
    if (output === 'computer' || voiceProcessing === false) {
      consecutiveAbove = 0;
      return playbackActive || sincePlaybackEndedMs < ROOM_TAIL_MS[output];
    }
    if (!playbackActive && sincePlaybackEndedMs >= PLAYBACK_ECHO_TAIL_MS) {
      consecutiveAbove = 0;
      return false;
    }
    const micRms = pcmInt16Rms(bytesOfBase64(frame));
    const { gate, nextConsecutiveAbove } = shouldGatePlaybackEcho({
      ...echo,
      playbackActive,
      sincePlaybackEndedMs,
      micRms,
      consecutiveAbove,
    });
    consecutiveAbove = nextConsecutiveAbove;
    return gate;
  }
  return {
    noteVoiceProcessing(works: boolean) {
      voiceProcessing = works;
    },
    pass: (frame: string): string => (isEcho(frame) ? silenced(frame) : frame),
  };
}
