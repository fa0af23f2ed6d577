import { type LiveAudio, loadLiveAudio } from '../platform/liveAudio';

let isGivenUp = false;

/** The device's live audio; null in builds without it, and once it has failed. */
export const nativeLiveAudio = (): LiveAudio | null => (isGivenUp ? null : loadLiveAudio());

/** The engine stayed silent or did not start: the app does without it until it is opened anew. */
export function giveUpLiveAudio(): void {
  isGivenUp = true;
}

/** Who has the one engine: the newest to start it. */
let holder: symbol | undefined;

interface LiveAudioUse {
  /** Resolves once microphone and loudspeaker run. */
  start(): Promise<void>;
  /** False once somebody else has started the engine, or this use was stopped. */
  isCurrent(): boolean;
  /** Stops the engine unless somebody else has it by now. It never fails. */
  stop(): void;
}

/** A call or a dictated turn takes the engine through this, so that the microphone is off after the last of them. */
export function takeLiveAudio(audio: LiveAudio): LiveAudioUse {
  const use = Symbol('LiveAudioUse');
  const stopEngine = () => void audio.stop().catch(() => {});
  const isCurrent = () => holder === use;
  return {
    async start() {
      holder = use;
      await audio.start();
      // It was stopped during its start, which the engine may have taken no notice of.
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
