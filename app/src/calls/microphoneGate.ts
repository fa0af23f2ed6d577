import { PLAYBACK_ECHO_TAIL_MS, pcmInt16Rms, shouldGatePlaybackEcho } from '@wemblix/client/calls';
import { bytesOfBase64 } from '@wemblix/client/text';

import type { LivePlayback } from './livePlayback';

/** How long the bot's voice still fills the room where nothing keeps it out of the microphone. */
const ROOM_TAIL_MS = { caller: 400, computer: 600 };

/** A silence as long as the frame. */
const silenced = (frame: string) => frame.replace(/[^=]/g, 'A');

/** Keeps the bot from hearing itself, and lets the user talk over it. */
export function createMicrophoneGate(playback: LivePlayback) {
  let consecutiveAbove = 0;
  /** Whether the device takes its own sound out of the microphone; unknown at first. */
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
