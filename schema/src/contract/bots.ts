/*
 * Declares the procedures for bots, their templates, groups, sections, memory and open tasks.
 * Creating or editing usually returns the whole record, while state changes such as `archive`,
 * `pause` or `reorder` return only `ok`, so a caller has to read the record again to see the
 * result. Archived bots and groups have lists of their own. Two updates carry what the caller last
 * read: `expectedInstructions` is mandatory, but `expectedRevision` may be left out, and then
 * there is no revision to compare. Parsing fills in missing choices: `deleteMemories` becomes
 * false and `defaultMemoryScope` becomes 'isolated'.
 */
import { oc } from '@orpc/contract';
import * as v from 'valibot';
import {
  AgentImportCreateInput,
  AgentImportPlanSchema,
  AgentImportPreviewInput,
  AgentImportSetupStateInput,
  AgentImportSetupStateSchema,
} from '../bots/agentImport';
import {
  BotSchema,
  ComputerModeSchema,
  CreateBotInput,
  MemoryScopeSchema,
  ReorderBotsInput,
  UpdateBotInput,
} from '../bots/bot';
import { BotTemplateSummarySchema, PublishBotTemplateInput } from '../bots/botTemplates';
import { CreateGroupInput, GroupSchema, UpdateGroupInput } from '../bots/groups';
import {
  CreateScratchpadItemInput,
  MemoryDocumentSchema,
  MemoryPromptBudgetSchema,
  ScratchpadItemSchema,
  ScratchpadItemStatusSchema,
  SpaceMemoryConfigSchema,
} from '../bots/memory';
import { MemoryScope } from '../shared/baseTypes';
import { Id, text, wholeNumber } from '../shared/fields';
import { BotSectionName, BotSectionSchema } from '../spaces/space';
import { GroupDetailSchema } from '../thread/threadSnapshot';
import { botInput, exactlyOneTarget, idInput, ok, targetFields } from './replies';

/**
 * Used by the group procedures that need only the id; `create` and `update` have imported schemas
 * with more fields. The key is `groupId`, so { id } alone is refused, unlike in `unpublish`, which
 * takes the shared `idInput`. Unknown keys are dropped without an error: `deleteMemories`, which
 * `bots.remove` accepts, has no effect when sent to `groups.remove`. To give one of these
 * procedures an option, declare a separate object for it, because a required field added here
 * would break the callers of the others. Among them, `get` alone replies with the detailed schema.
 */
const groupInput = v.object({ groupId: Id });

/** @internal */
export const bots = {
  list: oc.output(v.array(BotSchema)),
  listArchived: oc.output(v.array(BotSchema)),
  get: oc.input(botInput).output(BotSchema),
  create: oc.input(CreateBotInput).output(BotSchema),
  importPreview: oc.input(AgentImportPreviewInput).output(AgentImportPlanSchema),
  importCreate: oc.input(AgentImportCreateInput).output(BotSchema),
  importSetupState: oc.input(AgentImportSetupStateInput).output(AgentImportSetupStateSchema),
  duplicate: oc.input(botInput).output(BotSchema),
  reorder: oc.input(ReorderBotsInput).output(ok),
  update: oc.input(UpdateBotInput).output(BotSchema),
  restoreInstructions: oc
    .input(
      v.object({
        botId: Id,
        versionId: Id,
        /** The instructions as last read by the caller. Prevents lost updates. */
        expectedInstructions: v.string(),
        undo: v.optional(v.boolean()),
      }),
    )
    .output(BotSchema),
  setComputer: oc.input(v.object({ botId: Id, mode: ComputerModeSchema })).output(BotSchema),
  archive: oc.input(botInput).output(ok),
  restore: oc.input(botInput).output(ok),
  pause: oc.input(botInput).output(ok),
  resume: oc.input(botInput).output(ok),
  remove: oc
    .input(v.object({ botId: Id, deleteMemories: v.optional(v.boolean(), false) }))
    .output(ok),
  rotateWebhookSecret: oc
    .input(botInput)
    .output(v.object({ secret: v.string(), path: v.string(), webhookConfigured: v.literal(true) })),
};

/** Published bots that others can copy. @internal */
export const botTemplates = {
  list: oc.output(v.array(BotTemplateSummarySchema)),
  publish: oc.input(PublishBotTemplateInput).output(BotTemplateSummarySchema),
  unpublish: oc.input(idInput).output(ok),
};

/** @internal */
export const groups = {
  create: oc.input(CreateGroupInput).output(GroupSchema),
  list: oc.output(v.array(GroupSchema)),
  listArchived: oc.output(v.array(GroupSchema)),
  get: oc.input(groupInput).output(GroupDetailSchema),
  duplicate: oc.input(groupInput).output(GroupSchema),
  update: oc.input(UpdateGroupInput).output(GroupSchema),
  archive: oc.input(groupInput).output(ok),
  restore: oc.input(groupInput).output(ok),
  remove: oc.input(groupInput).output(ok),
};

/** Sections of the bot list. @internal */
export const botSections = {
  list: oc.output(v.array(BotSectionSchema)),
  /** Creates a section that contains the given bot or group. */
  create: oc
    .input(v.pipe(v.object({ ...targetFields, name: BotSectionName }), exactlyOneTarget()))
    .output(BotSectionSchema),
  update: oc.input(v.object({ sectionId: Id, name: BotSectionName })).output(BotSectionSchema),
  remove: oc
    .input(v.object({ sectionId: Id }))
    .output(v.object({ id: Id, releasedBots: wholeNumber(0), releasedGroups: wholeNumber(0) })),
};

/** @internal */
export const memory = {
  list: oc
    .input(v.object({ botId: v.optional(Id), scope: v.optional(MemoryScope) }))
    .output(v.array(MemoryDocumentSchema)),
  /** Portion of the memory that the bot's prompt contains. */
  budget: oc.input(botInput).output(MemoryPromptBudgetSchema),
  update: oc
    .input(
      v.object({
        documentId: Id,
        content: v.string(),
        /** The revision as last read by the caller. Prevents lost updates. */
        expectedRevision: v.optional(wholeNumber(1)),
      }),
    )
    .output(MemoryDocumentSchema),
  remove: oc.input(v.object({ documentId: Id })).output(ok),
  exportMarkdown: oc.input(v.object({ botId: v.optional(Id) })).output(v.string()),
  /** The external memory service of the space, or null. */
  providerConfig: oc.output(v.nullable(SpaceMemoryConfigSchema)),
  connectProvider: oc
    .input(
      v.object({
        provider: text(1),
        settings: v.record(v.string(), v.string()),
        credentials: v.record(v.string(), v.string()),
        defaultMemoryScope: v.optional(MemoryScopeSchema, 'isolated'),
      }),
    )
    .output(SpaceMemoryConfigSchema),
  setDefaultScope: oc
    .input(v.object({ defaultMemoryScope: MemoryScopeSchema }))
    .output(SpaceMemoryConfigSchema),
  disconnectProvider: oc.output(ok),
};

/** Open tasks of a bot. @internal */
export const scratchpad = {
  list: oc
    .input(
      v.object({
        botId: Id,
        status: v.optional(ScratchpadItemStatusSchema),
        includeDone: v.optional(v.boolean()),
      }),
    )
    .output(v.array(ScratchpadItemSchema)),
  create: oc.input(CreateScratchpadItemInput).output(ScratchpadItemSchema),
  update: oc
    .input(
      v.object({
        itemId: Id,
        title: v.optional(text(1, 200)),
        status: v.optional(ScratchpadItemStatusSchema),
        notes: v.optional(text(0, 4000)),
      }),
    )
    .output(ScratchpadItemSchema),
  remove: oc.input(v.object({ itemId: Id })).output(ok),
};
