import { createObservableStore } from '@wemblix/client/state';

/** Whose text is spoken. */
export interface Speaker {
  name: string;
  /** As a hex text. */
  color: string;
}

/** What the app says aloud at the moment. */
export interface VoicePlaybackState {
  status: 'idle' | 'playing' | 'paused';
  /** Clips of the server can be paused, the device's own speech can't. */
  canPause: boolean;
  botId?: string;
  /** The message, or the sample button, whose text it is. */
  messageId?: string;
  speaker?: Speaker;
}

export const IDLE: VoicePlaybackState = { status: 'idle', canPause: false };

/** Only the speech engine writes it. */
export const playback = createObservableStore(IDLE);

export const getVoicePlaybackState = playback.getSnapshot;
export const subscribeVoicePlayback = playback.subscribe;
