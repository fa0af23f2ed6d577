export { isLiveMessage } from '../chats/liveMessage';
export {
  cloudAgentBlockFromPayload,
  cloudAgentHttpsUrl,
  settleRunSubagents,
  subagentBlockFromPayload,
  updateCloudAgentMessages,
} from './agentBlocks';
export { applyMobileThreadEvent, applyPastThreadEvent } from './applyThreadEvent';
export {
  appendNewerThreadPage,
  forwardProbeAfterPage,
  leaveThreadWindow,
  meetsThreadHistory,
  mergeMessagePages,
  mergeMessagesById,
  mergeThreadHistory,
  mergeThreadHistory as mergeMobileSnapshot,
  openThreadWindow,
  prependThreadHistoryPage,
  prependThreadHistoryPage as prependMobileMessagePage,
  type ThreadWindow,
  threadWindowMessages,
} from './historyWindows';
export {
  endsSentence,
  type LiveInput,
  liveActivityLine,
  liveMessageComposing,
  progressMessageId,
  progressMessageText,
  reduceLiveMessageBlocks,
  takeLiveMessage,
  withRepliesInPlace,
} from './liveMessages';
export { upsertMessageById } from './messageList';
export {
  formatMessageTime,
  formatTimeSeparator,
  needsTimeSeparator,
  timeSeparatorIds,
} from './messageTimes';
export {
  expandPeerReplies,
  type FoldOptions,
  foldPeerReplies,
  isBackgroundInputBlock,
  isPeerBlock,
  isPeerReceiptBlocks,
  jumpTargetId,
  type PeerExchangeLine,
  type PeerFold,
  type PeerReceipt,
  peerExchangeLines,
  splitPeerLabel,
  unreturnedPeerReplies,
  userVisibleMessages,
} from './peerExchanges';
export {
  loadPeerHistory,
  type PeerConversation,
  type PeerHistoryOptions,
  type PeerMessage,
  peerConversations,
  peerMessagesFrom,
} from './peerHistory';
export {
  canMarkMessageUnread,
  type ReadBoundary,
  reconcileThreadScrollState,
  settleReadBoundary,
  type ThreadScrollState,
  unreadDividerMessageId,
  voiceChatHoldsMessage,
} from './readBoundary';
export {
  composingBotIds,
  mobileThreadRefreshResult,
  reconcileVisibleThreadSnapshot,
  shouldApplyMobileThreadRefresh,
  threadRefreshDelayMs,
} from './refreshRules';
export {
  normalizeResponseStreamingPreference,
  RESPONSE_STREAMING_STORAGE_KEY,
  type ResponseStreamingPreference,
  responseStreamingEnabled,
  stripLiveStreamingProgress,
  withLiveStreamingProgress,
} from './responseStreaming';
export {
  isRunTerminalEvent,
  runFailureError,
  stopsRunHelpers,
  type ThreadEvent,
} from './runEvents';
export {
  createThreadJumpAnchor,
  createThreadScrollBehavior,
  type FollowMode,
  isOwnThreadMessage,
  type LatestRowKey,
  latestArrivalMessage,
  latestThreadRowKey,
  NEAR_END,
  type ThreadJumpAnchor,
  type ThreadScrollBehavior,
} from './scrollFollow';
export {
  appendTextSegment,
  appendToolCallSegment,
  appendToolStep,
  noteLastToolStep,
  type ToolCallStreak,
  type ToolNameStreak,
  trackToolCallStreak,
  trackToolNameStreak,
  withoutLastToolStepNotes,
} from './toolSteps';
export {
  NO_TRANSCRIPT_CHANGES,
  type ThreadTranscript,
  type TranscriptChanges,
  threadTranscript,
} from './transcript';
