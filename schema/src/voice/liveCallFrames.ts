import * as v from 'valibot';

export const VOICE_LIVE_WS_PATH = '/api/voice/live/ws';
export const VOICE_DICTATION_WS_PATH = '/api/voice/dictation/ws';

/** Device that plays the bot's voice: the one that started the call, or the user's computer. */
export const LiveCallOutputSchema = v.picklist(['caller', 'computer']);
export type LiveCallOutput = v.InferInput<typeof LiveCallOutputSchema>;

export const LiveCallOutputReasonSchema = v.picklist(['unavailable', 'lost', 'released']);
export type LiveCallOutputReason = v.InferInput<typeof LiveCallOutputReasonSchema>;

/** Audio state of the device that started the call. */
export const LiveCallDeviceAudioStateSchema = v.picklist([
  'started',
  'running',
  'restarting',
  'failed',
  'interrupted',
  'silent',
]);
export type LiveCallDeviceAudioState = v.InferInput<typeof LiveCallDeviceAudioStateSchema>;

/** Role of a second connection that only plays audio. */
export const LIVE_CALL_LISTEN_ROLE = 'listen';
/** WebSocket close code for a listener that was replaced by a newer one. */
export const LIVE_CALL_LISTENER_REPLACED_CLOSE_CODE = 4001;

/** Sent by a listener. "release" returns the audio to the caller. */
export const LiveCallListenerFrameSchema = v.variant('type', [
  v.object({ type: v.literal('release') }),
  v.object({ type: v.literal('keepalive') }),
]);
export type LiveCallListenerFrame = v.InferInput<typeof LiveCallListenerFrameSchema>;

/** Sent to a listener. */
export const LiveCallListenerMessageSchema = v.variant('type', [
  v.object({ type: v.literal('call_started'), callId: v.string(), botName: v.string() }),
  /** `data` is base64-encoded. */
  v.object({ type: v.literal('audio'), mimeType: v.string(), data: v.string() }),
  v.object({ type: v.literal('interrupted') }),
  v.object({ type: v.literal('call_ended'), callId: v.string() }),
]);
export type LiveCallListenerMessage = v.InferInput<typeof LiveCallListenerMessageSchema>;
