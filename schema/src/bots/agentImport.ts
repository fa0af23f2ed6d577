/*
 * Declares valibot schemas for the data exchanged at each stage of an import, with the static
 * types inferred from them. A preview input carries the files, and a plan describes their content
 * as items with ids. The create input carries files again together with a selection, which refers
 * to plan items by id, so an id must mean the same in both stages. Setup items then name
 * providers, servers and routines, whose completion can be requested and is reported as a setup
 * state. Apart from the path check and the error reader at the end, the code is declarative and
 * keeps no state.
 */
import * as v from 'valibot';
import { listOf, text, trimmedText } from '../shared/fields';
import { areDistinct } from '../shared/lists';
import { BotAvatarSetSchema, BotAvatarValueSchema } from './avatarValue';
import { BOT_DESCRIPTION_MAX_LENGTH, BotName, ComputerModeSchema } from './bot';

// Imports an agent of another system as a bot: its files are uploaded, the user selects items from
// the resulting plan, and remaining setup steps are listed in the chat of the new bot.

export const AGENT_IMPORT_MAX_FILES = 500;
export const AGENT_IMPORT_MAX_PATH_LENGTH = 300;
export const AGENT_IMPORT_MAX_FILE_LENGTH = 100_000;
/**
 * Tighter than the two limits above combined: 500 files of 100,000 would make 50,000,000, while 40
 * full files already reach this total. It is compared with the sum of `content.length`, thus
 * counted in UTF-16 code units and not in bytes.
 */
export const AGENT_IMPORT_MAX_TOTAL_LENGTH = 4_000_000;

/**
 * Matches at any depth and in any letter case, so `notes/a/B.MD` passes. The settings pattern
 * below is case-sensitive and anchored at the start: `x/cron/jobs.json` passes, `a/b/config.yaml`
 * doesn't. This pattern alone would also accept `../x.md`, which is why isAgentImportPath checks
 * the parts of the path as well.
 */
const MARKDOWN_FILE = /\.md$/i;
/** In the root or in a single folder. */
const AGENT_SETTINGS_FILE =
  /^(?:[^/]+\/)?(?:openclaw\.json|\.env|config\.yaml|auth\.json|cron\/jobs\.json|skills\/\.bundled_manifest)$/;

/** Allows only relative paths of known file types, without "..". */
export const isAgentImportPath = (path: string) =>
  (MARKDOWN_FILE.test(path) || AGENT_SETTINGS_FILE.test(path)) &&
  !/^\/|[\\\0]|^[a-z]:/i.test(path) &&
  !path.split('/').some((part) => part === '' || part === '.' || part === '..');

/**
 * A strict object rejects unknown keys instead of dropping them. The content may be empty, but the
 * path may not.
 */
export const AgentImportFileSchema = v.strictObject({
  path: v.pipe(
    text(1, AGENT_IMPORT_MAX_PATH_LENGTH),
    v.check(isAgentImportPath, 'Only relative Markdown and agent settings files can be imported.'),
  ),
  content: text(0, AGENT_IMPORT_MAX_FILE_LENGTH),
});
export type AgentImportFile = v.InferInput<typeof AgentImportFileSchema>;

/**
 * Requires at least one file. The lengths are summed because the limit per file doesn't bound the
 * whole upload. Paths must be distinct so that a path identifies a single file.
 */
export const AgentImportFilesSchema = v.pipe(
  listOf(AgentImportFileSchema, 1, AGENT_IMPORT_MAX_FILES),
  v.check(
    (files) =>
      files.reduce((total, { content }) => total + content.length, 0) <=
      AGENT_IMPORT_MAX_TOTAL_LENGTH,
    'The files are too large to import.',
  ),
  v.check((files) => areDistinct(files.map(({ path }) => path)), 'Each file can be sent once.'),
);
export type AgentImportFiles = v.InferInput<typeof AgentImportFilesSchema>;

/** What an item requires before it works. */
export const AgentImportNeedSchema = v.variant('kind', [
  v.object({ kind: v.literal('api_key'), provider: v.string() }),
  v.object({
    kind: v.picklist(['credentials', 'env', 'requires']),
    names: v.array(v.string()),
  }),
  v.object({ kind: v.literal('program'), name: v.string() }),
  v.object({ kind: v.picklist(['local_paths', 'turn_on', 'bundled_files']) }),
]);
export type AgentImportNeed = v.InferInput<typeof AgentImportNeedSchema>;

/** Whether a skill, MCP server or routine will work after the import. */
export const AgentImportStatusSchema = v.variant('kind', [
  v.object({ kind: v.literal('ready') }),
  v.object({ kind: v.literal('needs_setup'), needs: listOf(AgentImportNeedSchema, 1) }),
  v.object({ kind: v.literal('needs_review'), reason: v.literal('runs_code') }),
  v.object({
    kind: v.literal('unsupported'),
    reason: v.picklist(['unsupported_command', 'not_in_catalog', 'other_platform']),
  }),
]);
export type AgentImportStatus = v.InferInput<typeof AgentImportStatusSchema>;

export const AgentImportSourceSchema = v.picklist(['openclaw', 'hermes', 'document']);
export type AgentImportSource = v.InferInput<typeof AgentImportSourceSchema>;

/**
 * Plain codes without details. What exactly is missing is named by the `needs` of the status,
 * which accompanies the warnings in setupFields.
 */
export const AgentImportWarningSchema = v.picklist([
  'needs_setup',
  'bundled_files',
  'runs_code',
  'unsupported_command',
  'local_path',
  'dropped_settings',
  'changed_schedule',
]);
export type AgentImportWarning = v.InferInput<typeof AgentImportWarningSchema>;

/** Whether an instruction file describes the persona or the way of working. */
export const AgentImportInstructionRoleSchema = v.picklist(['persona', 'working']);
export type AgentImportInstructionRole = v.InferInput<typeof AgentImportInstructionRoleSchema>;

export const AgentImportSkipReasonSchema = v.picklist([
  'runtime',
  'invalid_skill',
  'builtin',
  'unsupported',
  'connected',
  'invalid_file',
  'default',
]);
export type AgentImportSkipReason = v.InferInput<typeof AgentImportSkipReasonSchema>;

/** The memory that a file is added to. */
export const AgentImportMemoryDestinationSchema = v.picklist(['bot', 'space']);
export type AgentImportMemoryDestination = v.InferInput<typeof AgentImportMemoryDestinationSchema>;

/**
 * Spread into the item schemas below. The `id` is what a selection sends back, so it has to
 * identify one item within its list of the plan.
 */
const itemFields = { id: v.string(), title: v.string() };
const contentFields = { ...itemFields, content: v.string() };
/**
 * `stock` becomes false when absent, whereas `containsKey` has no default and stays undefined, so
 * "not stated" remains distinct from false.
 */
const fileMarks = {
  /** The file is an unchanged template of its runtime. */
  stock: v.optional(v.boolean(), false),
  /** The file probably contains a credential. */
  containsKey: v.optional(v.boolean()),
};
/**
 * An item without these fields parses as ready and without warnings. Whatever builds a plan must
 * therefore set `status` explicitly for an item that needs setup, or it counts as ready.
 */
const setupFields = {
  warnings: v.optional(v.array(AgentImportWarningSchema), []),
  status: v.optional(AgentImportStatusSchema, { kind: 'ready' }),
};

export const AgentImportInstructionSchema = v.object({
  ...contentFields,
  role: v.optional(AgentImportInstructionRoleSchema, 'working'),
  ...fileMarks,
  /** References to files and sections of the old runtime. */
  mentions: v.optional(v.array(v.string()), []),
});
/**
 * Inferred from the input side, so `role`, `stock` and `mentions` are optional in this type
 * although parsing fills them in. Code that holds a value of this type must handle their absence.
 */
export type AgentImportInstruction = v.InferInput<typeof AgentImportInstructionSchema>;

/**
 * Carries a path for both destinations because the choice between bot and space is made later, per
 * item, in the selection.
 */
export const AgentImportMemorySchema = v.object({
  ...contentFields,
  /** Relative to the agent's home folder. */
  path: v.string(),
  /** Path if it is imported to the memory of the space. */
  spacePath: v.string(),
  ...fileMarks,
});
export type AgentImportMemory = v.InferInput<typeof AgentImportMemorySchema>;

/**
 * Takes only `containsKey` from the file marks. As v.object drops unknown keys, a `stock` value
 * sent for a skill is lost in parsing.
 */
export const AgentImportSkillSchema = v.object({
  ...contentFields,
  name: v.string(),
  description: v.string(),
  ...setupFields,
  containsKey: fileMarks.containsKey,
});
export type AgentImportSkill = v.InferInput<typeof AgentImportSkillSchema>;

/**
 * Has its own status instead of the one in setupFields, and without a default, so a model is never
 * taken as ready by omission.
 */
export const AgentImportModelSchema = v.object({
  ...itemFields,
  provider: v.string(),
  providerName: v.optional(v.string()),
  modelId: v.string(),
  status: v.picklist(['ready', 'needs_key', 'unknown']),
});
export type AgentImportModel = v.InferInput<typeof AgentImportModelSchema>;

export const AgentImportMcpServerSchema = v.object({
  ...contentFields,
  name: v.string(),
  ...setupFields,
});
export type AgentImportMcpServer = v.InferInput<typeof AgentImportMcpServerSchema>;

export const AgentImportRoutineSchema = v.object({ ...contentFields, ...setupFields });
export type AgentImportRoutine = v.InferInput<typeof AgentImportRoutineSchema>;

/**
 * Names the provider but has no field for the key itself. A value added to the item wouldn't
 * survive parsing, since v.object drops unknown keys.
 */
export const AgentImportApiKeySchema = v.object({ ...itemFields, provider: v.string() });
export type AgentImportApiKey = v.InferInput<typeof AgentImportApiKeySchema>;

/** The importable content of the uploaded files. */
export const AgentImportPlanSchema = v.object({
  source: AgentImportSourceSchema,
  suggestedName: v.string(),
  suggestedDescription: v.optional(v.string(), ''),
  instructions: v.array(AgentImportInstructionSchema),
  memory: v.array(AgentImportMemorySchema),
  skills: v.array(AgentImportSkillSchema),
  model: v.nullable(AgentImportModelSchema),
  mcpServers: v.array(AgentImportMcpServerSchema),
  routines: v.array(AgentImportRoutineSchema),
  apiKeys: v.array(AgentImportApiKeySchema),
  skipped: v.array(v.object({ path: v.string(), reason: AgentImportSkipReasonSchema })),
});
export type AgentImportPlan = v.InferInput<typeof AgentImportPlanSchema>;

/**
 * Plan ids are unbounded strings, but only ids within these limits can be selected, so code that
 * generates them has to respect the maximum of 320.
 */
const ItemId = text(1, 320);
/**
 * An empty list is valid and selects nothing. In the selection below, `model` is a flag instead of
 * an id because a plan holds one model or null.
 */
const ItemIds = listOf(ItemId, 0, 500);

/** Ids of the selected items. */
export const AgentImportSelectionSchema = v.strictObject({
  instructions: ItemIds,
  memory: listOf(
    v.strictObject({ id: ItemId, destination: AgentImportMemoryDestinationSchema }),
    0,
    500,
  ),
  skills: ItemIds,
  model: v.optional(v.boolean(), false),
  mcpServers: v.optional(ItemIds, []),
  routines: v.optional(ItemIds, []),
  apiKeys: v.optional(ItemIds, []),
});
export type AgentImportSelection = v.InferInput<typeof AgentImportSelectionSchema>;

const FilePath = text(0, AGENT_IMPORT_MAX_PATH_LENGTH);
/**
 * Shared by preview and creation, so both accept the same upload under the same limits.
 * `skillFiles` lists paths without contents, hence these files don't count towards the total
 * length.
 */
const uploadFields = {
  files: AgentImportFilesSchema,
  /** Whether the upload contains secrets. */
  includeSecrets: v.optional(v.boolean(), false),
  /** Additional files of each skill by the path of the skill, relative to its folder. */
  skillFiles: v.optional(
    v.pipe(v.record(FilePath, listOf(FilePath, 0, 200)), v.maxEntries(AGENT_IMPORT_MAX_FILES)),
    {},
  ),
};

export const AgentImportPreviewInput = v.strictObject(uploadFields);
/**
 * Shares its name with the schema, which works because TypeScript keeps types and values apart.
 * One import provides both.
 */
export type AgentImportPreviewInput = v.InferInput<typeof AgentImportPreviewInput>;

/**
 * Uses the name and description limits of bots, so an imported bot fits them too. The plan isn't
 * sent back; the selection refers to it by id only.
 */
export const AgentImportCreateInput = v.strictObject({
  importKey: v.optional(trimmedText(8, 100)),
  ...uploadFields,
  name: BotName,
  description: v.optional(trimmedText(0, BOT_DESCRIPTION_MAX_LENGTH), ''),
  computerMode: v.optional(ComputerModeSchema, 'team'),
  color: v.optional(BotAvatarValueSchema),
  avatarSet: v.optional(BotAvatarSetSchema),
  selection: AgentImportSelectionSchema,
});
export type AgentImportCreateInput = v.InferInput<typeof AgentImportCreateInput>;

/** A remaining setup step, listed in the chat of the new bot. */
export const AgentImportSetupItemSchema = v.variant('kind', [
  v.object({
    kind: v.literal('model'),
    title: v.string(),
    provider: v.string(),
    providerName: v.optional(v.string()),
  }),
  v.object({
    kind: v.literal('mcp'),
    serverId: v.string(),
    name: v.string(),
    needs: v.array(AgentImportNeedSchema),
  }),
  v.object({ kind: v.literal('routine'), routineId: v.string(), name: v.string() }),
  v.object({
    kind: v.literal('skill'),
    name: v.string(),
    needs: v.array(AgentImportNeedSchema),
  }),
]);
export type AgentImportSetupItem = v.InferInput<typeof AgentImportSetupItemSchema>;

const SetupId = text(0, 100);

/** Requests which setup steps are completed. */
export const AgentImportSetupStateInput = v.strictObject({
  botId: text(1, 100),
  providers: listOf(SetupId, 0, 50),
  serverIds: listOf(SetupId, 0, 200),
  routineIds: listOf(SetupId, 0, 200),
});
export type AgentImportSetupStateInput = v.InferInput<typeof AgentImportSetupStateInput>;

/**
 * Keyed by the requested ids. A server has a third state, 'unverifiable', which is a truthy
 * string, so compare with `=== true` before treating a server as completed. Skill steps carry no
 * id and have no entry here.
 */
export const AgentImportSetupStateSchema = v.object({
  providers: v.record(v.string(), v.boolean()),
  serverIds: v.record(v.string(), v.union([v.boolean(), v.literal('unverifiable')])),
  routineIds: v.record(v.string(), v.boolean()),
});
export type AgentImportSetupState = v.InferInput<typeof AgentImportSetupStateSchema>;

/**
 * `as const` keeps the literal values, from which both the type and the picklist below are
 * derived. A reason added here extends both.
 */
export const AGENT_IMPORT_ERROR_REASONS = [
  'selection_mismatch',
  'cannot_run_here',
  'model_needs_key',
  'instructions_too_long',
  'import_reused',
  'name_just_taken',
  'key_rejected',
  'key_unverified',
  'key_check_failed',
] as const;
export type AgentImportErrorReason = (typeof AGENT_IMPORT_ERROR_REASONS)[number];

/**
 * Ignores other properties, so an Error object with matching `data` is accepted too. A reason of
 * 'name_just_taken' is returned as is, while one that isn't listed yields undefined instead of
 * throwing.
 */
const FailedImport = v.object({
  data: v.object({ reason: v.picklist(AGENT_IMPORT_ERROR_REASONS) }),
});

/** The reason of a rejected import, if the error contains one. */
export const agentImportErrorReason = (error: unknown): AgentImportErrorReason | undefined =>
  v.is(FailedImport, error) ? error.data.reason : undefined;
