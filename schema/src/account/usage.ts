import * as v from 'valibot';
import { Id, numberFrom, wholeNumber } from '../shared/fields';

const MaybeText = v.nullish(v.string());
const Tokens = v.nullable(wholeNumber(-Infinity));
const MaybeTokens = v.optional(Tokens);

/** What one call of a model used. */
export const UsageRecordSchema = v.object({
  id: Id,
  botId: v.nullable(Id),
  runId: v.nullable(Id),
  provider: v.string(),
  model: v.string(),
  inputTokens: Tokens,
  outputTokens: Tokens,
  cacheReadTokens: MaybeTokens,
  cacheWriteTokens: MaybeTokens,
  cacheWrite1hTokens: MaybeTokens,
  reasoningTokens: MaybeTokens,
  totalTokens: MaybeTokens,
  costUsd: v.nullish(numberFrom(0)),
  costSource: MaybeText,
  pricingVersion: MaybeText,
  usageSource: MaybeText,
  callId: MaybeText,
  operationId: MaybeText,
  operationKind: v.optional(
    v.picklist(['answer', 'setup', 'retrieval', 'subagent', 'compaction', 'voice_live']),
  ),
  parentRunId: MaybeText,
  agentId: MaybeText,
  createdAt: v.string(),
});
export type UsageRecord = v.InferInput<typeof UsageRecordSchema>;

/** Sums; null where nothing was reported. */
export const UsageTotalsSchema = v.object({
  inputTokens: v.nullable(v.number()),
  outputTokens: v.nullable(v.number()),
  totalTokens: v.nullish(v.number()),
  costUsd: v.nullish(v.number()),
  modelCalls: v.optional(v.number()),
});
export type UsageTotals = v.InferInput<typeof UsageTotalsSchema>;

export const UsageSummarySchema = v.object({
  ...UsageTotalsSchema.entries,
  runs: v.number(),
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
