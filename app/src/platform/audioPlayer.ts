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
}

export interface AudioPlayer {
  /** Fails where the device refuses to begin. */
  play(): Promise<void>;
  pause(): void;
  seekTo(seconds: number): Promise<void>;
  /** Ends the sound and the reports. */
  release(): void;
}

/** Plays the file at an address of this device. The library starts its native side when it is loaded. */
export async function createAudioPlayer(
  uri: string,
  onStatus: (status: AudioStatus) => void,
): Promise<AudioPlayer> {
  const audio = await import('expo-audio');
  const player = audio.createAudioPlayer(uri);
  const reports = player.addListener('playbackStatusUpdate', (status) => {
    const { playing, currentTime, duration, didJustFinish, playbackState, error } = status;
    const failed = Boolean(error) || playbackState === 'failed';
    onStatus({ playing, currentTime, duration, ended: didJustFinish, failed });
  });
  return {
    play: async () => player.play(),
    pause: () => player.pause(),
    seekTo: (seconds) => player.seekTo(seconds),
    release() {
      reports.remove();
      // The first only takes it off the library's list: Android would let the sound go on.
      player.remove();
      player.release();
    },
  };
}
