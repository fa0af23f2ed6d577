import { type LiveAudio, loadLiveAudio } from '../platform/liveAudio';

let isGivenUp = false;

/** Returns the device's live audio engine, or null if the build has none or it has failed. */
export const nativeLiveAudio = (): LiveAudio | null => (isGivenUp ? null : loadLiveAudio());

/** Disables live audio until the app restarts. Called if the engine did not start or delivered no audio. */
export function giveUpLiveAudio(): void {
  isGivenUp = true;
}

/** The latest use that has started the engine. */
let holder: symbol | undefined;

interface LiveAudioUse {
  /** Resolves once microphone and loudspeaker are running. */
  start(): Promise<void>;
  /** False once another use has started the engine, or this one was stopped. */
  isCurrent(): boolean;
  /** Stops the engine, unless another use has started it. Never throws. */
  stop(): void;
}

/** Shares the engine between calls and dictation, so that the last use turns the microphone off. */
export function takeLiveAudio(audio: LiveAudio): LiveAudioUse {
  const use = Symbol('LiveAudioUse');
  const stopEngine = () => void audio.stop().catch(() => {});
  const isCurrent = () => holder === use;
  return {
    async start() {
      holder = use;
      await audio.start();
      // The engine may ignore a stop that comes during its start.
      if (holder === undefined) stopEngine();
    },
    isCurrent,
    stop() {
      if (!isCurrent()) return;
      holder = undefined;
      stopEngine();
    },
  };
}
