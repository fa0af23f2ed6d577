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
