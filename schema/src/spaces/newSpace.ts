/*
 * Describes the input for creating a space together with its bots, and the predefined teams. The
 * leader is separate from the team and is the one with check-in settings; each team member is
 * validated by its own schema and rule. Defaults fill in a missing purpose, team or member role,
 * so code that uses the parsed output needs no fallback for them.
 */
import * as v from 'valibot';
import { BotName } from '../bots/bot';
import { BOT_TEMPLATE_ROLE_MAX_LENGTH } from '../bots/botTemplates';
import { checkInFields, ResponseStyleSchema } from '../bots/botTraits';
import { Id, listOf, rules, trimmedText, Uuid, wholeNumber } from '../shared/fields';

/** Default name of the leader bot in a new space. */
export const ENVIRONMENT_LEADER_NAME = 'Wemblet';
export const SPACE_PURPOSE_MAX_LENGTH = 160;
/** Maximum number of bots in addition to the leader. */
export const SPACE_TEAM_MAX = 12;
/** Maximum number of skills per bot. */
export const SPACE_TEAM_SKILLS_MAX = 200;

export const EnvironmentPresetIdSchema = v.picklist([
  'marketing',
  'accounting',
  'tenders',
  'sales',
  'other',
]);
export type EnvironmentPresetId = v.InferInput<typeof EnvironmentPresetIdSchema>;

export const EnvironmentPresetMemberSchema = v.object({
  name: v.string(),
  role: v.string(),
  templateId: v.optional(Id),
});
export type EnvironmentPresetMember = v.InferInput<typeof EnvironmentPresetMemberSchema>;

/** A predefined team for a new space. */
export const EnvironmentPresetSchema = v.object({
  id: EnvironmentPresetIdSchema,
  label: v.string(),
  members: v.array(EnvironmentPresetMemberSchema),
});
export type EnvironmentPreset = v.InferInput<typeof EnvironmentPresetSchema>;

/**
 * Used for the leader and for team members. There is no default, so a missing list remains
 * distinguishable from an empty one.
 */
const SkillIds = v.optional(listOf(Id, 0, SPACE_TEAM_SKILLS_MAX));

export const SpaceTeamMemberInputSchema = v.pipe(
  v.object({
    name: BotName,
    role: v.optional(trimmedText(0, BOT_TEMPLATE_ROLE_MAX_LENGTH), ''),
    templateId: v.optional(Id),
    /** Index of the bot in the selected space template. */
    spaceTemplateBot: v.optional(wholeNumber(0, 20)),
    skillIds: SkillIds,
  }),
  rules(({ templateId, spaceTemplateBot }, refuse) => {
    // Compares with undefined because 0 is a valid index: { templateId: 't', spaceTemplateBot: 0 }
    // must be refused. Neither field is required.
    if (templateId !== undefined && spaceTemplateBot !== undefined)
      refuse('A wemblet starts from one template', 'templateId');
  }),
);
export type SpaceTeamMemberInput = v.InferInput<typeof SpaceTeamMemberInputSchema>;

/** Idempotency key for creating a space. */
export const SpaceCreationKeySchema = Uuid;

/**
 * The limit of the team excludes the leader, so a full team of 12 gives a space with 13 bots.
 */
export const CreateSpaceWithTeamInputSchema = v.object({
  name: trimmedText(1, 60),
  idempotencyKey: v.optional(SpaceCreationKeySchema),
  purpose: v.optional(trimmedText(0, SPACE_PURPOSE_MAX_LENGTH), ''),
  responseStyle: v.optional(ResponseStyleSchema),
  leader: v.object({ name: BotName, skillIds: SkillIds, ...checkInFields }),
  team: v.optional(listOf(SpaceTeamMemberInputSchema, 0, SPACE_TEAM_MAX), []),
  spaceTemplateId: v.optional(Id),
});
/**
 * The type before parsing, in which the fields with defaults are still optional.
 */
export type CreateSpaceWithTeamInput = v.InferInput<typeof CreateSpaceWithTeamInputSchema>;
