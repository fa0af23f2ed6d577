import { optionalNativeModule } from './nativeModule';

interface Subscription {
  remove(): void;
}

/** What the audio engine tells of itself. */
export interface LiveAudioStatus {
  state: string;
  reason?: string;
  /** Whether the device keeps its own sound out of the microphone. */
  voiceProcessing?: boolean;
  route?: string;
}

/** The microphone and the loudspeaker as streams. All sound is mono PCM of 16 bits, in base64. */
export interface LiveAudio {
  /** A piece of what the microphone hears, at 16,000 Hz. */
  addListener(event: 'onAudio', listener: (frame: { data: string }) => void): Subscription;
  addListener(event: 'onStatus', listener: (status: LiveAudioStatus) => void): Subscription;
  start(): Promise<void>;
  stop(): Promise<void>;
  /** Plays a piece, at 24,000 Hz, after everything before it. */
  play(chunk: string): void;
  /** Drops what plays and what waits. */
  clearPlayback(): void;
  /** The loudspeaker, or the earpiece. */
  setSpeaker?(on: boolean): void;
}

/** Null in a build without it. */
export const loadLiveAudio = (): LiveAudio | null =>
  optionalNativeModule<LiveAudio>('WembletLiveAudio');
