export interface AudioStatus {
  playing: boolean;
  /** In seconds. */
  currentTime: number;
  /** In seconds; no finite number where it is unknown. */
  duration: number;
  /** It has just come to its end. */
  ended: boolean;
  /** It can't be played. The player is of no more use. */
  failed: boolean;
  /** What the device says of a failure, if it says anything. */
  problem?: string;
}

/** The address of a file on this device, or a file that comes with the app, as `require` names it. */
export type AudioSource = string | number;

export interface AudioPlayer {
  /** Fails where the device refuses to begin. */
  play(): Promise<void>;
  pause(): void;
  seekTo(seconds: number): Promise<void>;
  /** From 0 to 1. */
  setVolume(volume: number): void;
  /** Whether it begins anew at its end. */
  setLoop(loops: boolean): void;
  /** Ends the sound and the reports. */
  release(): void;
}

/** Plays a file. The library starts its native side when it is loaded. */
export async function createAudioPlayer(
  source: AudioSource,
  onStatus: (status: AudioStatus) => void = () => {},
): Promise<AudioPlayer> {
  const audio = await import('expo-audio');
  const player = audio.createAudioPlayer(source);
  const reports = player.addListener('playbackStatusUpdate', (status) => {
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
      reports.remove();
      // The first only takes it off the library's list: Android would let the sound go on.
      player.remove();
      player.release();
    },
  };
}
