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

/** What is edited of a bot and waits for "Save". */
export interface BotDraft extends BotModel {
  description: string;
  instructions: string;
  /** The avatar value. */
  color: string;
  avatarSet: BotAvatarSet;
  computerMode: ComputerMode;
  autoSpeak: boolean;
}

/** The fields that the user has touched. All others follow the saved bot. */
export type BotEdits = Partial<BotDraft>;

/** A bot as its settings show it before anything is edited. */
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

/** The edits that differ from the saved bot. The server trims texts. */
export function changedFields(bot: Bot, edits: BotEdits, options: BotModelOptions): BotEdits {
  const saved = savedDraft(bot, options);
  const isChanged = ([name, value]: [string, unknown]) =>
    String(value).trim() !== String(saved[name as keyof BotDraft]).trim();
  return Object.fromEntries(Object.entries(edits).filter(isChanged));
}

/**
 * What the server is told of the changes, but for the computer, which has a call of its own. Until
 * the models are known, nothing can be said about a thinking level.
 */
export function botUpdate(
  bot: Bot,
  changes: BotEdits,
  options: BotModelOptions,
): Omit<UpdateBotInput, 'botId'> {
  const { description, modelKey, connectionId, thinkingLevel, computerMode, ...plain } = changes;
  // The server has these under the same names; a new setting that it lacks is a type error.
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
