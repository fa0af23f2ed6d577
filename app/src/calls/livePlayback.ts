import { LIVE_CALL_OUTPUT_SAMPLE_RATE, pcmInt16Rms } from '@wemblix/client/calls';
import { bytesOfBase64 } from '@wemblix/client/text';
import type { LiveCallOutput } from '@wemblix/schema/voice';

import type { LiveAudio } from '../platform/liveAudio';

/** How long audio takes to reach the user's computer. */
const COMPUTER_LEAD_MS = 250;
/** The smallest number of bytes with whole samples (2 bytes) and whole base64 groups (3 bytes, 4 letters). */
const CUT_BYTES = 6;
const CUT_LETTERS = 8;

interface Segment {
  startsAt: number;
  endsAt: number;
  chunk: string;
}

/**
 * Tracks the playback of the bot's voice. The audio engine does not report its position, so it is calculated
 * from the length of each chunk. Chunks that play on the user's computer are kept until they have been played,
 * since the phone may have to continue them.
 */
export function createLivePlayback(
  audio: Pick<LiveAudio, 'play' | 'clearPlayback'>,
  now: () => number,
  onPhase: (phase: 'listening' | 'speaking') => void,
) {
  let output: LiveCallOutput = 'caller';
  /** 0 if nothing was played, or the user has interrupted it. */
  let endsAt = 0;
  let firstAudioAt: number | undefined;
  let speakerRms = 0;
  /** When the audio engine stopped; undefined while it runs. */
  let haltedAt: number | undefined;
  let onComputer: Segment[] = [];
  let timer: ReturnType<typeof setTimeout> | undefined;
  const waiting = new Set<() => void>();

  const isActive = () => now() < endsAt;
  function release() {
    for (const resolve of waiting) resolve();
    waiting.clear();
  }
  function followEnd() {
    clearTimeout(timer);
    timer = setTimeout(
      () => {
        if (isActive()) return followEnd();
        release();
        onPhase('listening');
      },
      Math.max(0, endsAt - now()),
    );
  }

  return {
    output: () => output,
    isActive,

    play(chunk: string) {
      const bytes = bytesOfBase64(chunk);
      const lead = output === 'computer' ? COMPUTER_LEAD_MS : 0;
      const startsAt = Math.max(endsAt, now() + lead);
      endsAt = startsAt + (bytes.length / 2 / LIVE_CALL_OUTPUT_SAMPLE_RATE) * 1000;
      if (output === 'caller') audio.play(chunk);
      else
        onComputer = [
          ...onComputer.filter((segment) => segment.endsAt > now()),
          { startsAt, endsAt, chunk },
        ];
      speakerRms = pcmInt16Rms(bytes);
      firstAudioAt ??= startsAt;
      onPhase('speaking');
      followEnd();
    },

    /** Called when the user interrupts the bot. */
    cut() {
      audio.clearPlayback();
      onComputer = [];
      endsAt = 0;
      clearTimeout(timer);
      release();
      onPhase('listening');
    },

    moveTo(next: LiveCallOutput) {
      const before = output;
      output = next;
      if (before === next) return;
      if (next === 'computer') {
        audio.clearPlayback();
        if (!isActive()) return;
        endsAt = now();
        followEnd();
        return;
      }
      for (const segment of onComputer) {
        const rest = unplayedRest(segment, now());
        if (rest) audio.play(rest);
      }
      onComputer = [];
    },

    halted() {
      haltedAt ??= now();
    },
    resumed() {
      const since = haltedAt;
      haltedAt = undefined;
      if (since === undefined || output !== 'caller' || endsAt <= since) return;
      endsAt += now() - since;
      followEnd();
    },

    /** Returns what is needed to distinguish the bot's voice from the user's in the microphone. */
    echo() {
      const playbackActive = isActive();
      return {
        playbackActive,
        sincePlaybackEndedMs:
          endsAt > 0 && !playbackActive ? now() - endsAt : Number.POSITIVE_INFINITY,
        sinceFirstAudioMs:
          firstAudioAt === undefined ? Number.POSITIVE_INFINITY : now() - firstAudioAt,
        speakerRms: playbackActive ? speakerRms : 0,
      };
    },

    /** Resolves when the bot has finished speaking, or after the timeout. */
    drained(timeoutMs: number): Promise<void> {
      if (!isActive()) return Promise.resolve();
      return new Promise((resolve) => {
        const timeout = setTimeout(finish, timeoutMs);
        function finish() {
          clearTimeout(timeout);
          waiting.delete(finish);
          resolve();
        }
        waiting.add(finish);
      });
    },
    end() {
      clearTimeout(timer);
      release();
    },
  };
}
export type LivePlayback = ReturnType<typeof createLivePlayback>;

function unplayedRest({ startsAt, endsAt, chunk }: Segment, now: number): string {
  if (endsAt <= now) return '';
  const playedSamples = (Math.max(0, now - startsAt) / 1000) * LIVE_CALL_OUTPUT_SAMPLE_RATE;
  return chunk.slice(Math.floor((playedSamples * 2) / CUT_BYTES) * CUT_LETTERS);
}
