export { messagingProviderLabel } from '../chatApps/providers';
export { createAnswerNonces, openAskCount } from './answerNonces';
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
export { allowsSpace, answeredAskLabel, askActionLabel, plainAskTitle } from './askLabels';
export {
  blockTraits,
  type CardBlock,
  isCenteredAgentEvent,
  messageHasInlineControls,
} from './blockKinds';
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
export {
  applyLocalChoiceDismissals,
  choiceCardOptions,
  DISMISSED_CHOICE_ANSWER_ID,
  isEnglishFirstUseChoice,
} from './choices';
export { type BotMentionProjection, projectBotMentions } from './createdBots';
export { createDoubleTapDetector, type DoubleTapDetector, type TapPoint } from './doubleTap';
export { askAnsweredSince, isAnsweredAs } from './givenAnswers';
export {
  canDoubleTapReact,
  channelMessageOf,
  MENU_ENTRY_LABELS,
  MENU_GROUPS,
  type MenuEntryName,
  offeredMenuEntries,
  onlyCodeBlock,
} from './menuEntries';
export { type MenuPlacementInput, messageMenuPlacement } from './menuPlacement';
export {
  type AttachmentBlock,
  hasVisibleMessagePresentation,
  isFromBlockedSender,
  isSpecialMessageBlock,
  isUndoableChange,
  type MessagePiece,
  messagePieces,
  messagePresentationSegments,
  singleParagraph,
} from './messagePieces';
export {
  blockText,
  copyableMobileMessageText,
  isRetiredImportSetup,
  isToolActivityBlock,
  selectableMobileMessageText,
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
export { selectableTextFromMarkdown } from './selectableText';
export { shouldShowBotSenderName, speakerColorFor } from './speakers';
export {
  releasedTakeoverComputerBlocks,
  TAKEOVER_COMPUTER_DONE_STATE,
  TAKEOVER_COMPUTER_PENDING_STATE,
  TAKEOVER_COMPUTER_SKIPPED_STATE,
  takeoverComputerSettledState,
} from './takeoverBlocks';
export {
  messageMaxWidth,
  messageRowLayout,
  THREAD_COLUMN_GUTTER,
  threadCardWidth,
  threadColumnPadding,
  threadEdgeOptions,
  threadHeaderClearance,
  threadHeaderFloats,
} from './threadMetrics';
export {
  type AskOutcome,
  askDestination,
  askSendLabel,
  isReservedAsk,
  secretAskField,
  typedAnswer,
  typedAskResult,
  type VaultAskKind,
  vaultAskKind,
} from './typedAsks';
