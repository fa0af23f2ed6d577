// Written by "npm run index -w schema": run it after adding a name.

export { LIVE_CALL_LISTEN_ROLE, LIVE_CALL_LISTENER_REPLACED_CLOSE_CODE, LiveCallDeviceAudioStateSchema, LiveCallListenerFrameSchema, LiveCallListenerMessageSchema, LiveCallOutputReasonSchema, LiveCallOutputSchema, type LiveCallDeviceAudioState, type LiveCallListenerFrame, type LiveCallListenerMessage, type LiveCallOutput, type LiveCallOutputReason, VOICE_DICTATION_WS_PATH, VOICE_LIVE_WS_PATH } from './liveCallFrames';
export { isVoiceAccountErrorCode, type VoiceAccountErrorCode, VOICE_ACCOUNT_ERROR_CODES } from './voiceAccountErrors';
export { type VoiceCatalogEntry, type VoiceCredential, type VoiceInfo, type VoiceStatus, VoiceCatalogEntrySchema, VoiceCredentialSchema, VoiceInfoSchema, VoiceStatusSchema } from './voiceProviders';
