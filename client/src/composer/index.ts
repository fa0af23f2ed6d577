export {
  type ComposerText,
  composerText,
  emptiedComposerText,
  slashQueryOf,
  withInsertedText,
  withPickedMention,
  withReply,
} from './composerText';
export { withDictated } from './dictatedText';
export { withFieldSelection, withFieldText, withShownText } from './fieldText';
export {
  bindComposerMention,
  COMPOSER_MENTION_KINDS,
  type ComposerMention,
  type ComposerMentionBinding,
  type ComposerMentionEditResult,
  type ComposerMentionKind,
  type ComposerMentionSegment,
  completeComposerMention,
  composerMentionDeletionRange,
  composerMentionSegments,
  composerMentionsForPrompt,
  composerSelectedMentions,
  mentionChipKey,
  type PromptMention,
  resolveComposerMentionBackspace,
  resolveComposerMentionEdit,
  updateComposerMentionBindings,
  validateComposerMentionBindings,
} from './mentionBindings';
export {
  buildComposerMentionOptions,
  type ComposerMentionInput,
  type ComposerMentionLabels,
  type ComposerMentionQuery,
  composerMentionQuery,
  ENGLISH_COMPOSER_MENTION_LABELS,
  EVERYONE_MENTION_ALIASES,
  filterComposerMentionTargets,
  type MentionConnector,
  mentionConnectorsFrom,
  routineScheduleSubtitle,
} from './mentionOptions';
export {
  appendConnectorIntent,
  type ComposerSendPlan,
  connectorIntentLine,
  needsAuthConnectorNames,
  type PartitionedMentions,
  partitionComposerMentions,
  removeComposerMention,
  resolveComposerSendPlan,
  stripMentionKinds,
  stripMentionToken,
  toThreadMentionPayload,
} from './sendPlan';
export {
  SLASH_ACTIONS,
  type SlashAction,
  serializeComposerPrompt,
  truncateSlashDescription,
} from './slashActions';
export type { ComposerSelections, TextRange } from './textEdits';
