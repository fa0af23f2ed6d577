export { findSwitchTarget } from './switchTarget';
export {
  groupVoiceChats,
  type VoiceChatGroup,
  type VoiceChatItem,
  voiceChatDuration,
  voiceChatSummary,
} from './voiceChats';
