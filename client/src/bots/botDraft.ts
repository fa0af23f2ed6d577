import {
  type Bot,
  type BotAvatarSet,
  type ComputerMode,
  resolveBotAvatarSet,
  type UpdateBotInput,
} from '@wemblix/schema/bots';
import { modelOptionKey, parseModelOptionKey } from '../models';
import {
  type BotModel,
  type BotModelOptions,
  botThinkingLevels,
  selectableModelKey,
} from './botModel';

export interface BotDraft extends BotModel {
  description: string;
  instructions: string;
  /** The avatar value. */
  color: string;
  avatarSet: BotAvatarSet;
  computerMode: ComputerMode;
  autoSpeak: boolean;
}

/** Only the fields that the user has edited. All others follow the saved bot. */
export type BotEdits = Partial<BotDraft>;

export function savedDraft(bot: Bot, { catalog }: BotModelOptions): BotDraft {
  const { modelProvider, modelId } = bot;
  return {
    description: bot.description,
    instructions: bot.instructions,
    color: bot.color,
    avatarSet: resolveBotAvatarSet(bot.avatarSet),
    computerMode: bot.computerMode,
    modelKey:
      modelProvider && modelId
        ? selectableModelKey(catalog, modelOptionKey(modelProvider, modelId))
        : '',
    connectionId: bot.modelCredentialId ?? '',
    thinkingLevel: bot.thinkingLevel ?? '',
    autoSpeak: bot.autoSpeak,
  };
}

/** Whitespace at the ends is ignored, since the server trims texts. */
export function changedFields(bot: Bot, edits: BotEdits, options: BotModelOptions): BotEdits {
  const saved = savedDraft(bot, options);
  const isChanged = ([name, value]: [string, unknown]) =>
    String(value).trim() !== String(saved[name as keyof BotDraft]).trim();
  return Object.fromEntries(Object.entries(edits).filter(isChanged));
}

/**
 * The computer mode has its own procedure. The thinking level is omitted until models are loaded.
 */
export function botUpdate(
  bot: Bot,
  changes: BotEdits,
  options: BotModelOptions,
): Omit<UpdateBotInput, 'botId'> {
  const { description, modelKey, connectionId, thinkingLevel, computerMode, ...plain } = changes;
  // A new setting without a field of the same name in the contract is a type error here.
  const update: Omit<UpdateBotInput, 'botId'> & Pick<UpdateBotInput, keyof typeof plain> = plain;
  if (description !== undefined) update.description = description.trim();
  if (modelKey !== undefined) {
    const model = parseModelOptionKey(modelKey);
    update.modelProvider = model?.provider ?? null;
    update.modelId = model?.modelId ?? null;
  }
  if (connectionId !== undefined) update.modelCredentialId = connectionId || null;
  if (options.me && [modelKey, connectionId, thinkingLevel].some((field) => field !== undefined)) {
    const draft = { ...savedDraft(bot, options), ...changes };
    const canThink = botThinkingLevels(options, draft).length > 0;
    update.thinkingLevel = (canThink && draft.thinkingLevel) || null;
  }
  return update;
}
