/*
 * Replaces the platform's audio player in tests: each player logs its method calls as text, and
 * its status changes only when a test calls `report`.
 */
import type { AudioPlayer, AudioSource, AudioStatus } from '../../platform/audioPlayer';

/** A player without sound. Tests call `report` to change its status. */
interface SoundlessPlayer extends AudioPlayer {
  source: AudioSource;
  /** The methods that were called, in order. */
  calls: string[];
  report(status: Partial<AudioStatus>): void;
}

/**
 * In order of creation. Nothing here empties it, so players of earlier tests in the same test file
 * may remain.
 */
export const players: SoundlessPlayer[] = [];

/** For `jest.mock('../platform/audioPlayer', …)`. */
export async function createAudioPlayer(
  source: AudioSource,
  onStatus: (status: AudioStatus) => void = () => {},
): Promise<AudioPlayer> {
  const calls: string[] = [];
  const note = (call: string) => void calls.push(call);
  const rest = { playing: false, currentTime: 0, duration: 0, ended: false, failed: false };
  const player: SoundlessPlayer = {
    source,
    calls,
    // Omitted fields return to their resting values: `{ currentTime: 3 }` after `{ playing: true
    // }` reports `playing: false`.
    report: (status) => onStatus({ ...rest, ...status }),
    play: async () => note('play'),
    pause: () => note('pause'),
    seekTo: async (seconds) => note(`seek ${seconds}`),
    // Two decimals keep rounding noise out of comparisons.
    setVolume: (volume) => note(`volume ${volume.toFixed(2)}`),
    setLoop: (loops) => note(`loop ${loops}`),
    release: () => note('release'),
  };
  players.push(player);
  return player;
}
