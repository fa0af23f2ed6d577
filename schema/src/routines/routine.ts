import * as v from 'valibot';
import { RunStatus, ThinkingLevelSchema } from '../shared/baseTypes';
import { Id, IsoDate, listOf, rules, text, trimmedText, wholeNumber } from '../shared/fields';
import { TimeZoneSchema } from '../shared/timeZones';

/** The most bots in one request for the routines of mentioned bots. */
export const ROUTINE_MENTION_BATCH_MAX = 100;

/** A "finite" objective is reached once, the others come again. */
export const ObjectiveKindSchema = v.picklist(['finite', 'daily', 'weekly', 'monthly']);
export type ObjectiveKind = v.InferInput<typeof ObjectiveKindSchema>;
export const ObjectiveStatusSchema = v.picklist(['pending', 'in_progress', 'completed', 'blocked']);
export type ObjectiveStatus = v.InferInput<typeof ObjectiveStatusSchema>;

export const ROUTINE_WATCH_KINDS = ['files', 'command', 'tool'] as const;
export const ROUTINE_WATCH_DEFAULT_MINUTES = 15;
export const ROUTINE_WATCH_MIN_MINUTES = 5;
/** "baseline": the first check, which only records what it saw. */
export const ROUTINE_WATCH_OUTCOMES = ['baseline', 'unchanged', 'changed', 'failed'] as const;

/** What the server checks every few minutes, to run the routine when it changed. */
export const RoutineWatchSchema = v.pipe(
  v.object({
    kind: v.picklist(ROUTINE_WATCH_KINDS),
    paths: v.optional(listOf(trimmedText(1, 500), 1, 20)),
    command: v.optional(trimmedText(1, 2000)),
    tool: v.optional(trimmedText(1, 200)),
    args: v.optional(v.record(v.string(), v.unknown())),
    /** The fields of a command's or tool's result that are compared. */
    track: v.optional(listOf(trimmedText(1, 100), 1, 5)),
    everyMinutes: v.optional(
      wholeNumber(ROUTINE_WATCH_MIN_MINUTES, 1440),
      ROUTINE_WATCH_DEFAULT_MINUTES,
    ),
    loud: v.optional(v.boolean(), false),
    handlesMailboxPulseMatches: v.optional(v.literal(true)),
  }),
  rules(({ kind, paths, command, track, tool }, refuse) => {
    if (kind === 'files' && !paths?.length) refuse('Add a file or folder to watch', 'paths');
    if (kind === 'command' && !command) refuse('Add a command to run', 'command');
    if (kind === 'files' && track) refuse('Tracked fields apply to a command or tool', 'track');
    if (kind === 'tool' && !tool) refuse('Pick a tool to check', 'tool');
  }),
);
export type RoutineWatch = v.InferInput<typeof RoutineWatchSchema>;

/** The last check of a watch. */
export const RoutineWatchStateSchema = v.object({
  checkedAt: v.string(),
  outcome: v.picklist(ROUTINE_WATCH_OUTCOMES),
  /** A digest of what was seen. */
  fingerprint: v.nullable(v.string()),
  entries: v.optional(v.record(v.string(), v.string())),
  detail: v.nullable(v.string()),
});
export type RoutineWatchState = v.InferInput<typeof RoutineWatchStateSchema>;

/** A chat app, by its id. @internal */
export const MessageProvider = v.pipe(v.string(), v.regex(/^[\w.-]{1,50}$/));

/** A recurring order of a bot. */
export const RoutineSchema = v.object({
  id: Id,
  botId: Id,
  name: v.string(),
  prompt: v.string(),
  crons: v.array(v.string()),
  timezone: v.string(),
  active: v.boolean(),
  notify: v.boolean(),
  webhookEnabled: v.boolean(),
  githubEnabled: v.boolean(),
  /** The chat app whose incoming messages run the routine. */
  messageProvider: v.nullable(MessageProvider),
  modelProvider: v.nullable(v.string()),
  modelId: v.nullable(v.string()),
  thinkingLevel: v.nullable(ThinkingLevelSchema),
  watch: v.nullable(RoutineWatchSchema),
  watchState: v.nullable(RoutineWatchStateSchema),
  lastRunAt: v.nullable(v.string()),
  nextRunAt: v.nullable(v.string()),
  /** A scheduled run is overdue. */
  scheduleDelayed: v.optional(v.boolean()),
  createdAt: v.string(),
  /** Absent counts as true. */
  editable: v.optional(v.boolean()),
  objective: v.optional(
    v.object({
      kind: ObjectiveKindSchema,
      status: ObjectiveStatusSchema,
      completionCriteria: v.nullish(v.string()),
      evidence: v.nullish(v.string()),
      deadlineAt: v.nullable(v.string()),
    }),
  ),
});
export type Routine = v.InferInput<typeof RoutineSchema>;

/** A model needs its provider, and a thinking level needs a model. */
export function routineModelIssues(
  value: {
    modelProvider?: string | null | undefined;
    modelId?: string | null | undefined;
    thinkingLevel?: string | null | undefined;
  },
  refuse: (message: string, field: 'modelId' | 'thinkingLevel') => void,
) {
  const hasProvider = value.modelProvider != null;
  if (hasProvider !== (value.modelId != null))
    refuse('Model provider and model id must both be set or both cleared', 'modelId');
  else if (value.thinkingLevel != null && !hasProvider)
    refuse('Pick a model for this routine first', 'thinkingLevel');
}

export const CreateRoutineInput = v.pipe(
  v.object({
    botId: Id,
    name: text(1, 80),
    prompt: text(1),
    crons: v.optional(v.array(text(1)), []),
    timezone: v.optional(TimeZoneSchema, 'UTC'),
    notify: v.optional(v.boolean(), true),
    active: v.optional(v.boolean(), false),
    webhookEnabled: v.optional(v.boolean(), false),
    githubEnabled: v.optional(v.boolean(), false),
    messageProvider: v.nullish(MessageProvider, null),
    modelProvider: v.nullish(trimmedText(1, 80), null),
    modelId: v.nullish(trimmedText(1, 200), null),
    thinkingLevel: v.nullish(ThinkingLevelSchema, null),
    watch: v.nullish(RoutineWatchSchema, null),
  }),
  rules((routine, refuse) => {
    const { crons, webhookEnabled, githubEnabled, messageProvider, watch } = routine;
    routineModelIssues(routine, refuse);
    if (!crons.length && !webhookEnabled && !githubEnabled && !messageProvider && !watch)
      refuse('Add a schedule, webhook, GitHub, message, or change trigger', 'crons');
    if (watch && crons.length)
      refuse('A change trigger checks on its own interval; remove the schedule', 'watch');
  }),
);
export type CreateRoutineInput = v.InferInput<typeof CreateRoutineInput>;

export const ROUTINE_HISTORY_FIRST_PAGE_SIZE = 5;
/** Every later page, and the largest that may be asked for. */
export const ROUTINE_HISTORY_PAGE_SIZE = 20;

export const RoutineRunSchema = v.object({
  id: Id,
  botId: Id,
  groupId: v.nullable(Id),
  status: RunStatus,
  error: v.nullable(v.string()),
  createdAt: IsoDate,
  startedAt: v.nullable(IsoDate),
  /** When a run that started late was due. */
  lateSince: v.nullable(IsoDate),
  completedAt: v.nullable(IsoDate),
  /** The message that holds the run's reply. */
  messageId: v.nullable(Id),
});
export type RoutineRun = v.InferInput<typeof RoutineRunSchema>;

/** The last run shown, after which the next page begins. */
export const RoutineRunCursorSchema = v.object({ id: Id, createdAt: IsoDate });
export type RoutineRunCursor = v.InferInput<typeof RoutineRunCursorSchema>;

/** Newest first; without a cursor there are no older runs. */
export const RoutineHistorySchema = v.object({
  runs: v.array(RoutineRunSchema),
  nextCursor: v.nullable(RoutineRunCursorSchema),
});
export type RoutineHistory = v.InferInput<typeof RoutineHistorySchema>;
