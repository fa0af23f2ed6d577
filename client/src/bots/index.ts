export {
  type BotDraft,
  type BotEdits,
  botUpdate,
  changedFields,
  savedDraft,
} from './botDraft';
export { BOT_MESSAGE_MAX_LENGTH, clampBotMessage } from './botMessages';
export {
  type BotModel,
  type BotModelOptions,
  botThinkingLevels,
  chatModelPickerChoices,
  selectableModelKey,
  withModel,
} from './botModel';
