import * as v from 'valibot';
import { RunStatus } from '../shared/baseTypes';
import { Id, text } from '../shared/fields';

export const RUN_TRIGGERS = [
  'user',
  'routine',
  'resume',
  'follow_up',
  'reaction',
  'call_end',
  'spawn',
  'skill',
  'bot_message',
  'webhook',
  'messaging',
  'cloud_agent',
  'purchase',
  'created',
  'tickets',
  'media_background',
] as const;

export const RunTriggerSchema = v.picklist(RUN_TRIGGERS);
export type RunTrigger = v.InferInput<typeof RunTriggerSchema>;

/** Kinds of errors, derived from the error text of a run. */
export const RUN_ERROR_KINDS = [
  'key',
  'credit',
  'spending',
  'rate',
  'auth',
  'access',
  'model',
  'context',
  'output',
  'run_cap',
] as const;
export type RunErrorKind = (typeof RUN_ERROR_KINDS)[number];

/** Error of a run that exceeded the rate limit of its computer. Displayed unchanged. */
export const COMPUTER_RATE_LIMIT_ERROR = 'Too many computer requests. Try again later.';

/** A single execution of a task by a bot. */
export const RunSchema = v.object({
  id: Id,
  userId: v.optional(Id),
  botId: Id,
  threadId: Id,
  taskId: Id,
  status: RunStatus,
  trigger: RunTriggerSchema,
  routineId: v.nullable(Id),
  modelProvider: v.nullable(v.string()),
  modelId: v.nullable(v.string()),
  error: v.nullable(v.string()),
  startedAt: v.nullable(v.string()),
  completedAt: v.nullable(v.string()),
  createdAt: v.string(),
});
export type Run = v.InferInput<typeof RunSchema>;

/** An active run in a list. */
export const RunActivityRowSchema = v.object({
  runId: Id,
  botId: Id,
  botName: v.string(),
  groupId: v.nullable(Id),
  groupName: v.nullable(v.string()),
  threadId: Id,
  status: RunStatus,
  trigger: RunTriggerSchema,
  notificationsEnabled: v.boolean(),
  promptSnippet: v.string(),
  /** The message of another bot that has started the run. */
  agentMessage: v.nullable(
    v.variant('kind', [
      v.strictObject({
        fromBotName: v.string(),
        kind: v.picklist(['update', 'request']),
        text: text(0, 120),
      }),
      v.strictObject({ kind: v.literal('unknown') }),
    ]),
  ),
  updatedAt: v.string(),
});
export type RunActivityRow = v.InferInput<typeof RunActivityRowSchema>;

export const RunsListOutputSchema = v.object({ runs: v.array(RunActivityRowSchema) });
export type RunsListOutput = v.InferInput<typeof RunsListOutputSchema>;

// Error texts contain the header as plain text, as JSON, or as JSON within a JSON string.
const RESET_AT = /\bx-ratelimit-reset\\?"?\s*[:=]\s*\\?"?(\d{10,13})(?!\d)/i;
const RETRY_AFTER = /\bretry-after\\?"?\s*[:=]\s*\\?"?(\d+)(?![\d.])/i;
const ONE_HOUR = 3_600_000;
/** Maximum timestamp of a `Date`. Formatting a later one throws. */
const LAST_TIME = 8.64e15;

/**
 * Time at which a provider's quota resets, if the error text contains one more than an hour ahead.
 */
export function providerQuotaResetAt(errorText: string, now = Date.now()): number | undefined {
  const reset = RESET_AT.exec(errorText)?.[1];
  const seconds = RETRY_AFTER.exec(errorText)?.[1];
  let time = now;
  if (reset) time = Number(reset) * (reset.length > 10 ? 1 : 1000);
  else if (seconds) time = now + Number(seconds) * 1000;
  return time > now + ONE_HOUR && time <= LAST_TIME ? time : undefined;
}
