import * as v from 'valibot';
import { ThinkingLevelSchema } from '../shared/baseTypes';
import { text, trimmedText } from '../shared/fields';

/** Entries of the bot settings screen by section. */
export const BOT_SETTINGS_SECTIONS = {
  openWork: ['scratchpad'],
  memory: ['knowledge'],
  advanced: [
    'model',
    'thinking',
    'computer',
    'memoryScope',
    'readAloud',
    'voice',
    'dailyCheckIns',
    'fleetManagement',
    'instructions',
    'description',
    'disabledTools',
    'credentials',
    'skills',
    'export',
    'clear',
  ],
} as const;
export const BOT_SETTINGS_ADVANCED_ORDER = BOT_SETTINGS_SECTIONS.advanced;

/** A bot uses the shared computer of its space, or a dedicated one. */
export const BOT_COMPUTER_MODES = ['team', 'dedicated'] as const;

/** Model and voice of a bot, before or after a change. */
export const BotSettingsValuesSchema = v.object({
  modelProvider: v.nullish(trimmedText(1, 80)),
  modelId: v.nullish(trimmedText(1, 200)),
  thinkingLevel: v.nullish(ThinkingLevelSchema),
  autoSpeak: v.optional(v.boolean()),
  voiceId: v.nullish(text(0, 120)),
});
export type BotSettingsValues = v.InferInput<typeof BotSettingsValuesSchema>;
