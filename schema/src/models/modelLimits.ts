import * as v from 'valibot';
import { numberFrom, wholeNumber } from '../shared/fields';

/** Default for models without a declared limit. */
export const DEFAULT_MODEL_MAX_TOKENS = 4096;
export const DEFAULT_MODEL_CONTEXT_WINDOW = 262_144;

export const MAX_MODEL_CONTEXT_WINDOW = 2_147_483_647;
export const MAX_MODEL_MAX_TOKENS = 2_147_483_647;
const MAX_IMAGES_PER_PROMPT = 1000;

/** @internal */
export const ModelMaxTokens = wholeNumber(1, MAX_MODEL_MAX_TOKENS);
/** @internal */
export const ModelMaxImages = wholeNumber(1, MAX_IMAGES_PER_PROMPT);

/** Prompt caching of a model connection. Prices are those of the provider, in US dollars. */
export const CacheCapabilitiesSchema = v.object({
  retentionMs: v.optional(wholeNumber(1, 2_147_483_647)),
  /** Minimum length of cached prompts. */
  minimumTokens: v.optional(wholeNumber(0, 2_147_483_647)),
  scope: v.picklist(['account', 'connection']),
  retentionMode: v.optional(v.picklist(['none', 'short', 'long'])),
  inputCostPerMillion: v.optional(numberFrom(0)),
  readCostPerMillion: v.optional(numberFrom(0)),
  writeCostPerMillion: v.optional(numberFrom(0)),
});
export type CacheCapabilities = v.InferInput<typeof CacheCapabilitiesSchema>;

export const ModelContextLimitsSchema = v.object({
  cacheCapabilities: v.optional(CacheCapabilitiesSchema),
  contextWindow: v.optional(wholeNumber(1, MAX_MODEL_CONTEXT_WINDOW)),
});
export type ModelContextLimits = v.InferInput<typeof ModelContextLimitsSchema>;

const integerUpTo = (max: number, value: unknown) => {
  const number = Number(value);
  return Number.isInteger(number) && number >= 1 && number <= max ? number : undefined;
};
export const parseModelMaxTokens = (value: unknown) => integerUpTo(MAX_MODEL_MAX_TOKENS, value);
export const parseModelContextWindow = (value: unknown) =>
  integerUpTo(MAX_MODEL_CONTEXT_WINDOW, value);
export const parseModelMaxImagesPerPrompt = (value: unknown, supportsImages = true) =>
  supportsImages ? integerUpTo(MAX_IMAGES_PER_PROMPT, value) : undefined;

/** The output limit must be lower than the context window, which also contains the prompt. */
export const modelOutputLeavesInputRoom = (maxTokens: unknown, contextWindow?: number) =>
  typeof maxTokens !== 'number' || contextWindow === undefined || maxTokens < contextWindow;
