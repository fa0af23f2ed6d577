export {
  createInterimBargeIn,
  INTERIM_BARGE_IN_MS,
  type InterimBargeIn,
  isCallBargeIn,
  isInterimCallBargeIn,
} from './bargeIn';
export {
  CALL_CLIENT_NONCE_PREFIX,
  callClientNonce,
  callIdFromClientNonce,
  callRequestClientNonce,
  isCallClientNonce,
} from './callNonces';
export {
  loadCallCallerName,
  probeProviderTranscribe,
  resolveVoiceCallPlan,
  type VoiceCallPlan,
} from './callPlan';
export {
  type CallWords,
  latestSpokenCallReply,
  nextCallWords,
  pendingCallApproval,
} from './callReplies';
export { isEchoOfSpeech, SpokenMemory, spokenMemory } from './echoes';
export {
  OPENING_ECHO_GUARD_MS,
  PLAYBACK_ECHO_TAIL_MS,
  type PlaybackEcho,
  pcmInt16Rms,
  shouldGatePlaybackEcho,
} from './echoGate';
export { CALL_FAREWELL_TIMEOUT_MS, isFarewell } from './farewell';
export {
  LIVE_CALL_INPUT_MIME,
  LIVE_CALL_INPUT_SAMPLE_RATE,
  LIVE_CALL_OUTPUT_SAMPLE_RATE,
  LIVE_CALL_UNAVAILABLE_CODES,
  type LiveCallTarget,
  liveCallQuery,
  liveCallUrl,
} from './liveTarget';
export {
  type CallExchange,
  mergeLiveTranscript,
  type OpenLines,
  type TranscriptPiece,
} from './liveTranscript';
export { createOwnVoice } from './ownVoice';
export { countWords } from './plainWords';
export {
  callIsRinging,
  callRequestBlock,
  isUnansweredCall,
  nextIncomingCall,
  phoneCallSettings,
  respondToIncomingCall,
  ringingCall,
} from './ringing';
export { type CallSendTracker, createCallSendTracker } from './sendTracker';
export { findSwitchTarget } from './switchTarget';
export {
  groupVoiceChats,
  type VoiceChatGroup,
  type VoiceChatItem,
  voiceChatDuration,
  voiceChatSummary,
} from './voiceChats';
