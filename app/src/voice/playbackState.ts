import { createObservableStore } from '@wemblix/client/state';

/** The bot whose text is spoken. */
export interface Speaker {
  name: string;
  /** A hex color. */
  color: string;
}

/** What the app is speaking. */
export interface VoicePlaybackState {
  status: 'idle' | 'playing' | 'paused';
  /** True for clips from the server. The device's own speech can't be paused. */
  canPause: boolean;
  botId?: string;
  /** The message or sample button whose text is spoken. */
  messageId?: string;
  speaker?: Speaker;
}

export const IDLE: VoicePlaybackState = { status: 'idle', canPause: false };

/** For `speechEngine` only. */
export const playback = createObservableStore(IDLE);

export const getVoicePlaybackState = playback.getSnapshot;
export const subscribeVoicePlayback = playback.subscribe;
