/*
 * Declares the procedures for taught skills, for document skills and for the spaces where account
 * items are enabled. A taught skill begins with start, and the id in its reply addresses the later
 * calls that record events, stop, edit the draft and save. Those calls answer with the whole
 * skill, so a client replaces its copy instead of merging.
 */
import { oc } from '@orpc/contract';
import * as v from 'valibot';
import { Id, listOf, rules, text } from '../shared/fields';
import {
  AccountItemSchema,
  AgentSkillCatalogEntrySchema,
  AgentSkillSchema,
  AvailabilityKindSchema,
  CreateAgentSkillInput,
  SpaceAvailabilitySchema,
  UpdateAgentSkillInput,
} from '../skills/skill';
import {
  SkillPlaybookSchema,
  TaughtSkillSchema,
  TeachRecordingEventSchema,
} from '../skills/taughtSkill';
import { botInput, ok } from './replies';

/**
 * Shared by both kinds of skill; which kind the id belongs to follows from the procedure called.
 */
const skillInput = v.object({ skillId: Id });

/** Skills that bots learn from a demonstration. @internal */
export const skills = {
  list: oc.input(botInput).output(v.array(TaughtSkillSchema)),
  get: oc.input(skillInput).output(TaughtSkillSchema),
  start: oc.input(v.object({ botId: Id, goal: text(1, 4000) })).output(TaughtSkillSchema),
  appendEvent: oc
    .input(v.object({ skillId: Id, event: TeachRecordingEventSchema }))
    .output(TaughtSkillSchema),
  snapshot: oc.input(skillInput).output(TaughtSkillSchema),
  stop: oc.input(skillInput).output(TaughtSkillSchema),
  updateDraft: oc
    .input(v.object({ skillId: Id, name: v.optional(v.string()), playbook: SkillPlaybookSchema }))
    .output(TaughtSkillSchema),
  save: oc.input(v.object({ skillId: Id, name: v.optional(v.string()) })).output(TaughtSkillSchema),
  testRun: oc
    .input(v.object({ skillId: Id, prompt: v.optional(v.string()) }))
    .output(v.object({ runId: Id })),
  remove: oc.input(skillInput).output(ok),
};

/**
 * Used by get alone: a document skill can be looked up by id or name, while removal requires the
 * id.
 */
const AgentSkillInput = v.pipe(
  v.object({ skillId: v.optional(Id), name: v.optional(text(1, 80)) }),
  rules(({ skillId, name }, refuse) => {
    // A name of spaces counts as missing, so { name: '  ' } is refused. Sending both passes; this
    // rule sets no precedence.
    if (skillId === undefined && !name?.trim()) refuse('Provide skillId or name', 'skillId');
  }),
);

/** Skills that are stored as documents. @internal */
export const agentSkills = {
  list: oc.output(v.array(AgentSkillCatalogEntrySchema)),
  get: oc.input(AgentSkillInput).output(AgentSkillSchema),
  create: oc.input(CreateAgentSkillInput).output(AgentSkillSchema),
  update: oc.input(UpdateAgentSkillInput).output(AgentSkillSchema),
  remove: oc.input(skillInput).output(ok),
};

/**
 * An item is addressed by kind and id together. Plain entries let set spread them beside the
 * availability fields.
 */
const accountItem = { kind: AvailabilityKindSchema, id: Id };

/** Spaces in which an item of the account is enabled. @internal */
export const availability = {
  set: oc
    .input(v.object({ ...accountItem, ...SpaceAvailabilitySchema.entries }))
    .output(SpaceAvailabilitySchema),
  items: oc.output(v.array(AccountItemSchema)),
  chooseForSpace: oc
    .input(v.object({ spaceId: Id, items: listOf(v.object(accountItem), 0, 500) }))
    .output(ok),
};
