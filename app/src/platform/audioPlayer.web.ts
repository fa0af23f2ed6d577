/*
 * Implements the audio player for browsers with an `Audio` element. Its media events are
 * translated into status reports until the player is released.
 */
import { Asset } from 'expo-asset';

import type { AudioPlayer, AudioSource, AudioStatus } from './audioPlayer';

const REPORTED = ['play', 'pause', 'timeupdate', 'durationchange', 'ended', 'error'] as const;

/**
 * expo-audio's player for browsers reports its status late, and doesn't catch a file that fails to
 * play.
 */
export async function createAudioPlayer(
  source: AudioSource,
  onStatus: (status: AudioStatus) => void = () => {},
): Promise<AudioPlayer> {
  // A number is a bundled file, which has to be resolved to its address first.
  const audio = new Audio(typeof source === 'number' ? Asset.fromModule(source).uri : source);
  // A single signal removes all the listeners at once.
  const released = new AbortController();
  for (const event of REPORTED)
    audio.addEventListener(
      event,
      () => {
        const { paused, currentTime, duration, error } = audio;
        // True only in the report for the `ended` event itself, not in later ones.
        const ended = event === 'ended';
        onStatus({ playing: !paused && !ended, currentTime, duration, ended, failed: !!error });
      },
      { signal: released.signal },
    );
  return {
    play: () =>
      audio.play().catch((failure) => {
        // Pausing before playback has started is not an error.
        if (failure.name !== 'AbortError') throw failure;
      }),
    pause: () => audio.pause(),
    async seekTo(seconds) {
      audio.currentTime = seconds;
    },
    setVolume(volume) {
      audio.volume = volume;
    },
    setLoop(loops) {
      audio.loop = loops;
    },
    release() {
      // Comes first, so that the events caused by the steps below are no longer reported. Loading
      // without a source then makes the element drop its file.
      released.abort();
      audio.pause();
      audio.removeAttribute('src');
      audio.load();
    },
  };
}
