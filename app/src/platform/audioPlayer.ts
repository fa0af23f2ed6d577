export interface AudioStatus {
  playing: boolean;
  /** In seconds. */
  currentTime: number;
  /** In seconds; NaN or infinite if unknown. */
  duration: number;
  /** Playback has just reached the end. */
  ended: boolean;
  /** The file can't be played, and the player can't be used again. */
  failed: boolean;
  problem?: string;
}

/** The URI of a file on this device, or the result of `require` for a bundled one. */
export type AudioSource = string | number;

export interface AudioPlayer {
  /** Rejects if the device refuses to start playback. */
  play(): Promise<void>;
  pause(): void;
  seekTo(seconds: number): Promise<void>;
  /** From 0 to 1. */
  setVolume(volume: number): void;
  setLoop(loops: boolean): void;
  /** Stops playback and status updates. */
  release(): void;
}

/** expo-audio starts its native module on import, hence the dynamic import. */
export async function createAudioPlayer(
  source: AudioSource,
  onStatus: (status: AudioStatus) => void = () => {},
): Promise<AudioPlayer> {
  const audio = await import('expo-audio');
  const player = audio.createAudioPlayer(source);
  const subscription = player.addListener('playbackStatusUpdate', (status) => {
    const { playing, currentTime, duration, didJustFinish, playbackState, error } = status;
    const failed = Boolean(error) || playbackState === 'failed';
    const problem = error ?? undefined;
    onStatus({ playing, currentTime, duration, ended: didJustFinish, failed, problem });
  });
  return {
    play: async () => player.play(),
    pause: () => player.pause(),
    seekTo: (seconds) => player.seekTo(seconds),
    setVolume(volume) {
      player.volume = volume;
    },
    setLoop(loops) {
      player.loop = loops;
    },
    release() {
      subscription.remove();
      // Lets other apps play again.
      player.pause();
      // `remove()` only unregisters the player: Android would keep playing.
      player.remove();
      player.release();
    },
  };
}
