import {
  type BotDraft,
  type BotEdits,
  type BotModelOptions,
  savedDraft,
} from '@wemblix/client/bots';
import type { Bot } from '@wemblix/schema/bots';

import type { BotEditor } from './botEdits';

/** What the sections of the settings share. */
export interface BotForm {
  /** The bot as it is saved. */
  bot: Bot;
  /** The bot as it is edited. */
  draft: BotDraft;
  edit: (edits: BotEdits) => void;
  editor: BotEditor;
  options: BotModelOptions;
}

export const createBotForm = (
  bot: Bot,
  edits: BotEdits,
  editor: BotEditor,
  options: BotModelOptions,
): BotForm => ({
  bot,
  draft: { ...savedDraft(bot, options), ...edits },
  edit: (changes) => editor.edit(bot, changes),
  editor,
  options,
});
