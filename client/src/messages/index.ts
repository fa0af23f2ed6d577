export { messagingProviderLabel } from '../chatApps/providers';
export {
  type AskAnswerFields,
  type AskSelection,
  answerableAskMessageIds,
  askAnswerFields,
  askAnswerSelection,
  askAnswerSummary,
  askAnswerText,
  choiceAnswerPrompt,
  dismissableAskMessageIds,
  hasAskSelection,
  presentChoicePrompt,
  resolveAskChoice,
  resolveAskSelection,
  selectedAskActionLabel,
} from './askAnswers';
export {
  type GroupMessage,
  hasMentionToken,
  inferHandoffTargetBotId,
  inferHandoffTargetName,
  memberName,
  mentionedGroupBotIds,
  parseMentionNames,
  resolveGroupTargetBotIds,
} from './botMentions';
export { type BotMentionProjection, projectBotMentions } from './createdBots';
export {
  blockText,
  copyableMobileMessageText,
  isRetiredImportSetup,
  isToolActivityBlock,
  selectableMobileMessageText,
  shouldShowBotSenderName,
} from './messageText';
export {
  cleanVisibleExcerpt,
  deriveMessageQuote,
  isPageCardMessage,
  MAX_QUOTABLE_SOURCE_LENGTH,
  messageReplyExcerpt,
  messageReplyPreview,
  normalizeWithOffsets,
  quotableMessageSegments,
  replyBlockText,
} from './quotableText';
export {
  messageReaction,
  projectMessageReactions,
  type ReactionProjection,
} from './reactionReplies';
export {
  channelMessageSender,
  isPageOriginReply,
  type PreviewLabels,
  previewMessageText,
  type ReplyAttachment,
  replyAttachment,
  replyLabel,
  replyLineText,
  replyMetadata,
} from './replyPreviews';
export {
  releasedTakeoverComputerBlocks,
  TAKEOVER_COMPUTER_DONE_STATE,
  TAKEOVER_COMPUTER_PENDING_STATE,
  TAKEOVER_COMPUTER_SKIPPED_STATE,
  takeoverComputerSettledState,
} from './takeoverBlocks';
