import { LIVE_CALL_OUTPUT_SAMPLE_RATE, pcmInt16Rms } from '@wemblix/client/calls';
import { bytesOfBase64 } from '@wemblix/client/text';
import type { LiveCallOutput } from '@wemblix/schema/voice';

import type { LiveAudio } from '../platform/liveAudio';

/** A piece for the computer takes this long to get there. */
const COMPUTER_LEAD_MS = 250;
/** 6 bytes: whole samples that fill whole groups of base64 letters. */
const CUT_BYTES = 6;
const CUT_LETTERS = 8;

interface Segment {
  startsAt: number;
  endsAt: number;
  chunk: string;
}

/**
 * Where the bot's voice is by now. The engine plays without telling, so this reckons from the length
 * of each piece. What plays on the computer is kept until it has been heard: it may come back.
 */
export function createLivePlayback(
  audio: Pick<LiveAudio, 'play' | 'clearPlayback'>,
  now: () => number,
  onPhase: (phase: 'listening' | 'speaking') => void,
) {
  let output: LiveCallOutput = 'caller';
  /** 0 when nothing was played, or it was cut off. */
  let endsAt = 0;
  let firstAudioAt: number | undefined;
  let speakerRms = 0;
  /** Since when the engine has stood still. */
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

    /** The user has interrupted the bot. */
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

    /** What tells the bot's voice in the microphone from the user's. */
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

    /** Resolves when the bot has finished, at the latest after the given time. */
    drained(timeoutMs: number): Promise<void> {
      if (!isActive()) return Promise.resolve();
      return new Promise((resolve) => {
        const limit = setTimeout(settle, timeoutMs);
        function settle() {
          clearTimeout(limit);
          waiting.delete(settle);
          resolve();
        }
        waiting.add(settle);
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
