import { optionalNativeModule } from './nativeModule';

interface Subscription {
  remove(): void;
}

export interface LiveAudioStatus {
  state: string;
  reason?: string;
  /** Whether the device has echo cancellation. */
  voiceProcessing?: boolean;
  route?: string;
}

/** Streams from the microphone and to the loudspeaker, as 16-bit mono PCM in base64. */
export interface LiveAudio {
  /** Called with each chunk from the microphone, at 16,000 Hz. */
  addListener(event: 'onAudio', listener: (frame: { data: string }) => void): Subscription;
  addListener(event: 'onStatus', listener: (status: LiveAudioStatus) => void): Subscription;
  start(): Promise<void>;
  stop(): Promise<void>;
  /** Queues a chunk for playback, at 24,000 Hz. */
  play(chunk: string): void;
  clearPlayback(): void;
  /** Switches between the loudspeaker and the earpiece. */
  setSpeaker?(on: boolean): void;
}

/** Returns null in builds without the native module. */
export const loadLiveAudio = (): LiveAudio | null =>
  optionalNativeModule<LiveAudio>('WembletLiveAudio');
