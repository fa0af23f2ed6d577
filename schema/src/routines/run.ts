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

/** What started a run. */
export const RunTriggerSchema = v.picklist(RUN_TRIGGERS);
export type RunTrigger = v.InferInput<typeof RunTriggerSchema>;

/** Why a run failed, as far as its error text tells. */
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

/** The error of a run whose computer refused it for too many requests; shown unchanged. */
export const COMPUTER_RATE_LIMIT_ERROR = 'Too many computer requests. Try again later.';

/** One piece of work of a bot. */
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

/** A row of the list of running work. */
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
  /** The message of another bot that started the run. */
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

// The header may stand in plain text, in JSON, or in JSON quoted inside a JSON text.
const RESET_AT = /\bx-ratelimit-reset\\?"?\s*[:=]\s*\\?"?(\d{10,13})(?!\d)/i;
const RETRY_AFTER = /\bretry-after\\?"?\s*[:=]\s*\\?"?(\d+)(?![\d.])/i;
const ONE_HOUR = 3_600_000;
/** No date can hold a later time, and formatting one throws. */
const LAST_TIME = 8.64e15;

/** When a provider's quota is free again, if its error text names a time over an hour ahead. */
export function providerQuotaResetAt(errorText: string, now = Date.now()): number | undefined {
  const reset = RESET_AT.exec(errorText)?.[1];
  const seconds = RETRY_AFTER.exec(errorText)?.[1];
  let time = now;
  if (reset) time = Number(reset) * (reset.length > 10 ? 1 : 1000);
  else if (seconds) time = now + Number(seconds) * 1000;
  return time > now + ONE_HOUR && time <= LAST_TIME ? time : undefined;
}
