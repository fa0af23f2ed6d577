/*
 * Declares the published form of a bot and the input for publishing one. The input limits its
 * texts and the number of skills, whereas the summary accepts names and roles as plain strings.
 */
import * as v from 'valibot';
import { Id, listOf, trimmedText } from '../shared/fields';
import { BotAvatarSetSchema } from './avatarValue';
import { AvatarFamily, BotName } from './bot';
import { BotWorkspaceSchema } from './botTraits';

export const BOT_TEMPLATE_ROLE_MAX_LENGTH = 200;
export const BOT_TEMPLATE_SKILLS_MAX = 50;
export const BOT_TEMPLATES_MAX = 100;

/** A published bot that others can copy. */
export const BotTemplateSummarySchema = v.object({
  id: Id,
  name: v.string(),
  role: v.string(),
  avatarSet: BotAvatarSetSchema,
  color: v.string(),
  avatarFamily: AvatarFamily,
  voiceId: v.nullable(v.string()),
  skillNames: v.array(v.string()),
  workspace: v.nullish(BotWorkspaceSchema),
  sourceBotId: v.nullable(Id),
});
export type BotTemplateSummary = v.InferInput<typeof BotTemplateSummarySchema>;

/**
 * Avatar, voice and workspace appear in the summary but aren't accepted here; v.object drops them
 * if sent. The list of skills may be empty.
 */
export const PublishBotTemplateInput = v.object({
  botId: Id,
  name: BotName,
  role: trimmedText(1, BOT_TEMPLATE_ROLE_MAX_LENGTH),
  skillNames: listOf(trimmedText(1, 80), 0, BOT_TEMPLATE_SKILLS_MAX),
});
export type PublishBotTemplateInput = v.InferInput<typeof PublishBotTemplateInput>;
