import * as v from 'valibot';

export const VOICE_LIVE_WS_PATH = '/api/voice/live/ws';
export const VOICE_DICTATION_WS_PATH = '/api/voice/dictation/ws';

/** Where a bot's voice plays: on the device that placed the call, or on the user's computer. */
export const LiveCallOutputSchema = v.picklist(['caller', 'computer']);
export type LiveCallOutput = v.InferInput<typeof LiveCallOutputSchema>;

/** Why the output changed. */
export const LiveCallOutputReasonSchema = v.picklist(['unavailable', 'lost', 'released']);
export type LiveCallOutputReason = v.InferInput<typeof LiveCallOutputReasonSchema>;

/** What the calling device reports of its own audio. */
export const LiveCallDeviceAudioStateSchema = v.picklist([
  'started',
  'running',
  'restarting',
  'failed',
  'interrupted',
  'silent',
]);
export type LiveCallDeviceAudioState = v.InferInput<typeof LiveCallDeviceAudioStateSchema>;

/** The role of a second connection that only plays a call. */
export const LIVE_CALL_LISTEN_ROLE = 'listen';
/** Closes a listener's socket when a newer listener took its place. */
export const LIVE_CALL_LISTENER_REPLACED_CLOSE_CODE = 4001;

/** What a listener sends; "release" gives the audio back to the caller. */
export const LiveCallListenerFrameSchema = v.variant('type', [
  v.object({ type: v.literal('release') }),
  v.object({ type: v.literal('keepalive') }),
]);
export type LiveCallListenerFrame = v.InferInput<typeof LiveCallListenerFrameSchema>;

/** What a listener receives. */
export const LiveCallListenerMessageSchema = v.variant('type', [
  v.object({ type: v.literal('call_started'), callId: v.string(), botName: v.string() }),
  /** `data` holds the audio in base64. */
  v.object({ type: v.literal('audio'), mimeType: v.string(), data: v.string() }),
  v.object({ type: v.literal('interrupted') }),
  v.object({ type: v.literal('call_ended'), callId: v.string() }),
]);
export type LiveCallListenerMessage = v.InferInput<typeof LiveCallListenerMessageSchema>;
