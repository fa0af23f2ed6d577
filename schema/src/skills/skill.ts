/*
 * Describes skills, the spaces in which they are enabled, and the input for creating and updating
 * them. Both inputs spread the same optional fields, so their object schemas alone would accept
 * input without any content. A rule after each object schema decides whether the combination is
 * sufficient.
 */
import * as v from 'valibot';
import { Id, listOf, rules, text } from '../shared/fields';

/** The spaces in which an item of the account is enabled. */
export const SpaceAvailabilitySchema = v.object({
  allSpaces: v.boolean(),
  spaceIds: listOf(Id, 1),
});
export type SpaceAvailability = v.InferInput<typeof SpaceAvailabilitySchema>;

export const AvailabilityKindSchema = v.picklist(['skill', 'mcpServer', 'install']);
export type AvailabilityKind = v.InferInput<typeof AvailabilityKindSchema>;

export const AccountItemSchema = v.object({
  kind: AvailabilityKindSchema,
  id: Id,
  name: v.string(),
  availability: SpaceAvailabilitySchema,
});
export type AccountItem = v.InferInput<typeof AccountItemSchema>;

export const AgentSkillSourceSchema = v.picklist(['user', 'builtin', 'plugin']);
export type AgentSkillSource = v.InferInput<typeof AgentSkillSourceSchema>;

/** A skill document. `content` is the whole file. */
export const AgentSkillSchema = v.object({
  id: Id,
  name: v.string(),
  description: v.string(),
  content: v.string(),
  source: AgentSkillSourceSchema,
  readOnly: v.boolean(),
  availability: v.optional(SpaceAvailabilitySchema),
  createdAt: v.string(),
  updatedAt: v.string(),
});
export type AgentSkill = v.InferInput<typeof AgentSkillSchema>;

/**
 * Leaves out the content and both dates. The remaining fields are taken from the skill schema, so
 * a change there applies here too.
 */
export const AgentSkillCatalogEntrySchema = v.pick(AgentSkillSchema, [
  'id',
  'name',
  'description',
  'source',
  'readOnly',
  'availability',
]);
export type AgentSkillCatalogEntry = v.InferInput<typeof AgentSkillCatalogEntrySchema>;

/** A skill is sent either as a whole file or as separate fields. */
const skillFields = {
  content: v.optional(text(1, 100_000)),
  name: v.optional(text(1, 80)),
  description: v.optional(text(1, 2000)),
  body: v.optional(text(0, 100_000)),
};

export const CreateAgentSkillInput = v.pipe(
  v.object(skillFields),
  rules(({ content, name, description }, refuse) => {
    // Blank text counts as missing: { content: ' ', name: 'Tidy', description: 'Tidies up' } is
    // accepted because of its name and description. A body alone is not sufficient.
    if (!content?.trim() && !(name?.trim() && description?.trim()))
      refuse('Provide content (SKILL.md) or name + description (+ optional body)', 'content');
  }),
);
export type CreateAgentSkillInput = v.InferInput<typeof CreateAgentSkillInput>;

export const UpdateAgentSkillInput = v.pipe(
  v.object({ skillId: Id, ...skillFields }),
  rules(({ skillId: _, ...changes }, refuse) => {
    // Compares with undefined, since an empty body is a valid change. The id is removed
    // beforehand, because it would otherwise count as a change in every request.
    if (Object.values(changes).every((value) => value === undefined))
      refuse('Provide at least one field to update', 'content');
  }),
);
export type UpdateAgentSkillInput = v.InferInput<typeof UpdateAgentSkillInput>;
