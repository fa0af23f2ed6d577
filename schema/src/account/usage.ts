/*
 * Describes token use and cost, from a single model call up to a summary with rows per model. The
 * summary takes the entries of the totals both for its own sums and for its rows, so a field added
 * to the totals appears in both. Nullable fields must be present, while nullish ones may also be
 * missing.
 */
import * as v from 'valibot';
import { Id, integer, number, numberFrom } from '../shared/fields';

/** Usage of a single model call. */
export const UsageRecordSchema = v.object({
  id: Id,
  botId: v.nullable(Id),
  runId: v.nullable(Id),
  provider: v.string(),
  model: v.string(),
  inputTokens: v.nullable(integer),
  outputTokens: v.nullable(integer),
  cacheReadTokens: v.nullish(integer),
  cacheWriteTokens: v.nullish(integer),
  cacheWrite1hTokens: v.nullish(integer),
  reasoningTokens: v.nullish(integer),
  totalTokens: v.nullish(integer),
  costUsd: v.nullish(numberFrom(0)),
  costSource: v.nullish(v.string()),
  pricingVersion: v.nullish(v.string()),
  usageSource: v.nullish(v.string()),
  callId: v.nullish(v.string()),
  operationId: v.nullish(v.string()),
  operationKind: v.optional(
    v.picklist(['answer', 'setup', 'retrieval', 'subagent', 'compaction', 'voice_live']),
  ),
  parentRunId: v.nullish(v.string()),
  agentId: v.nullish(v.string()),
  createdAt: v.string(),
});
export type UsageRecord = v.InferInput<typeof UsageRecordSchema>;

/** Totals; null if no call reported the value. */
export const UsageTotalsSchema = v.object({
  inputTokens: v.nullable(number),
  outputTokens: v.nullable(number),
  totalTokens: v.nullish(number),
  costUsd: v.nullish(number),
  modelCalls: v.optional(number),
});
export type UsageTotals = v.InferInput<typeof UsageTotalsSchema>;

/**
 * The summary itself may omit `totalTokens`, `costUsd` and `modelCalls`, but a row must contain
 * them. Null remains valid in a row for the first two, while `modelCalls` must be a number.
 */
export const UsageSummarySchema = v.object({
  ...UsageTotalsSchema.entries,
  runs: number,
  models: v.optional(
    v.array(
      v.object({
        ...v.required(UsageTotalsSchema).entries,
        provider: v.string(),
        model: v.string(),
      }),
    ),
  ),
});
export type UsageSummary = v.InferInput<typeof UsageSummarySchema>;
