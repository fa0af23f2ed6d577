import { type BotDraft, type BotEdits, savedDraft } from '@wemblix/client/bots';
import type { Bot } from '@wemblix/schema/bots';

import type { BotEditor, LoadedModelOptions } from './botEdits';

/** What the sections of the settings share. */
export interface BotForm {
  /** The bot as it is saved. */
  bot: Bot;
  /** The bot as it is edited. */
  draft: BotDraft;
  edit: (edits: BotEdits) => void;
  editor: BotEditor;
  options: LoadedModelOptions;
}

export const createBotForm = (
  bot: Bot,
  edits: BotEdits,
  editor: BotEditor,
  options: LoadedModelOptions,
): BotForm => ({
  bot,
  draft: { ...savedDraft(bot, options), ...edits },
  edit: (changes) => editor.edit(bot, changes),
  editor,
  options,
});
