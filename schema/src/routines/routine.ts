import * as v from 'valibot';
import { RunStatus, ThinkingLevelSchema } from '../shared/baseTypes';
import { Id, IsoDate, listOf, rules, text, trimmedText, wholeNumber } from '../shared/fields';
import { TimeZoneSchema } from '../shared/timeZones';

/** Maximum number of bots when requesting the routines of mentioned bots. */
export const ROUTINE_MENTION_BATCH_MAX = 100;

/** "finite" objectives are completed once, the others recur. */
export const ObjectiveKindSchema = v.picklist(['finite', 'daily', 'weekly', 'monthly']);
export type ObjectiveKind = v.InferInput<typeof ObjectiveKindSchema>;
export const ObjectiveStatusSchema = v.picklist(['pending', 'in_progress', 'completed', 'blocked']);
export type ObjectiveStatus = v.InferInput<typeof ObjectiveStatusSchema>;

export const ROUTINE_WATCH_KINDS = ['files', 'command', 'tool'] as const;
export const ROUTINE_WATCH_DEFAULT_MINUTES = 15;
export const ROUTINE_WATCH_MIN_MINUTES = 5;
/** "baseline" is the first check, which only stores the initial state. */
export const ROUTINE_WATCH_OUTCOMES = ['baseline', 'unchanged', 'changed', 'failed'] as const;

/**
 * A condition that the server polls every few minutes. The routine runs when the result changes.
 */
export const RoutineWatchSchema = v.pipe(
  v.object({
    kind: v.picklist(ROUTINE_WATCH_KINDS),
    paths: v.optional(listOf(trimmedText(1, 500), 1, 20)),
    command: v.optional(trimmedText(1, 2000)),
    tool: v.optional(trimmedText(1, 200)),
    args: v.optional(v.record(v.string(), v.unknown())),
    /** Compared fields of the result. */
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

export const RoutineWatchStateSchema = v.object({
  checkedAt: v.string(),
  outcome: v.picklist(ROUTINE_WATCH_OUTCOMES),
  /** Hash of the last result. */
  fingerprint: v.nullable(v.string()),
  entries: v.optional(v.record(v.string(), v.string())),
  detail: v.nullable(v.string()),
});
export type RoutineWatchState = v.InferInput<typeof RoutineWatchStateSchema>;

/** Id of a chat app. @internal */
export const MessageProvider = v.pipe(v.string(), v.regex(/^[\w.-]{1,50}$/));

/** A recurring task of a bot. */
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
  /** The routine runs on incoming messages from this chat app. */
  messageProvider: v.nullable(MessageProvider),
  modelProvider: v.nullable(v.string()),
  modelId: v.nullable(v.string()),
  thinkingLevel: v.nullable(ThinkingLevelSchema),
  watch: v.nullable(RoutineWatchSchema),
  watchState: v.nullable(RoutineWatchStateSchema),
  lastRunAt: v.nullable(v.string()),
  nextRunAt: v.nullable(v.string()),
  /** True if a scheduled run is overdue. */
  scheduleDelayed: v.optional(v.boolean()),
  createdAt: v.string(),
  /** Defaults to true. */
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

/** A model requires a provider, and a thinking level requires a model. */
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
/** Size of every page after the first, and the maximum size. */
export const ROUTINE_HISTORY_PAGE_SIZE = 20;

export const RoutineRunSchema = v.object({
  id: Id,
  botId: Id,
  groupId: v.nullable(Id),
  status: RunStatus,
  error: v.nullable(v.string()),
  createdAt: IsoDate,
  startedAt: v.nullable(IsoDate),
  /** Scheduled time, if the run started late. */
  lateSince: v.nullable(IsoDate),
  completedAt: v.nullable(IsoDate),
  /** Id of the message with the reply. */
  messageId: v.nullable(Id),
});
export type RoutineRun = v.InferInput<typeof RoutineRunSchema>;

/** The last run on the current page. The next page starts after it. */
export const RoutineRunCursorSchema = v.object({ id: Id, createdAt: IsoDate });
export type RoutineRunCursor = v.InferInput<typeof RoutineRunCursorSchema>;

/** Newest first. A null cursor means that there are no more pages. */
export const RoutineHistorySchema = v.object({
  runs: v.array(RoutineRunSchema),
  nextCursor: v.nullable(RoutineRunCursorSchema),
});
export type RoutineHistory = v.InferInput<typeof RoutineHistorySchema>;
