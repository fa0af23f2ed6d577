// Written by "npm run index -w schema": run it after adding a name.

export {
  LIVE_CALL_LISTEN_ROLE,
  LIVE_CALL_LISTENER_REPLACED_CLOSE_CODE,
  type LiveCallDeviceAudioState,
  LiveCallDeviceAudioStateSchema,
  type LiveCallListenerFrame,
  LiveCallListenerFrameSchema,
  type LiveCallListenerMessage,
  LiveCallListenerMessageSchema,
  type LiveCallOutput,
  type LiveCallOutputReason,
  LiveCallOutputReasonSchema,
  LiveCallOutputSchema,
  VOICE_DICTATION_WS_PATH,
  VOICE_LIVE_WS_PATH,
} from './liveCallFrames';
export {
  isVoiceAccountErrorCode,
  VOICE_ACCOUNT_ERROR_CODES,
  type VoiceAccountErrorCode,
} from './voiceAccountErrors';
export {
  type VoiceCatalogEntry,
  VoiceCatalogEntrySchema,
  type VoiceCredential,
  VoiceCredentialSchema,
  type VoiceInfo,
  VoiceInfoSchema,
  type VoiceStatus,
  VoiceStatusSchema,
} from './voiceProviders';
