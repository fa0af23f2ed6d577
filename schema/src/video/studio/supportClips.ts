import * as v from 'valibot';
import { integer, listOf, text, trimmedText, wholeNumber } from '../../shared/fields';
import { spendingApproval, usdAmount } from '../../shared/spending';
import { AspectRatio, above0, ClipPrompt, orderProgress, Quality, StudioId, time } from './orders';
import { StockVideoProviderSchema } from './stockProviders';
import { QUOTE_LENGTH } from './transcript';

// Support clips are short cutaways that cover the speaker. They are planned from the transcript.

export const SUPPORT_RUN_PREFIX = 'video-support:';
/** Maximum number in a plan, an order or a video. */
export const SUPPORT_SCENE_LIMIT = 120;

const MODES = ['sample', 'batch', 'redo', 'custom'] as const;
const Mode = v.picklist(MODES);
const Engine = v.picklist(['auto', 'cinematic', 'fast', 'creative']);
/** Visual style of all generated clips in a project. */
const VisualStyle = trimmedText(0, 600);
const count = wholeNumber(1, SUPPORT_SCENE_LIMIT);
const scenesOf = <const S extends v.GenericSchema>(scene: S) =>
  listOf(scene, 1, SUPPORT_SCENE_LIMIT);

/** A clip generated for another project that all projects can use. */
export const SharedStockVideoItemSchema = v.object({
  id: StudioId,
  title: text(1, 120),
  /** What the clip shows, and for which contexts it is suitable. */
  context: text(1, 400),
  tags: listOf(text(1, 40), 0, 16),
  aspectRatio: AspectRatio,
  durationSeconds: above0,
  quality: Quality,
  usageCount: wholeNumber(0),
  createdAt: v.string(),
});
export type SharedStockVideoItem = v.InferInput<typeof SharedStockVideoItemSchema>;

export const SupportAnalysis = v.pipe(
  v.object({
    strategy: v.picklist(['complete', 'add', 'replace']),
    source: v.picklist(['ai', 'stock']),
    count,
    replaceIds: v.optional(scenesOf(StudioId)),
    sharedLibraryMode: v.optional(v.picklist(['reuse', 'unique'])),
  }),
  v.check(({ strategy, replaceIds }) =>
    strategy === 'replace'
      ? !!replaceIds && new Set(replaceIds).size === replaceIds.length
      : !replaceIds,
  ),
);
export type SupportAnalysis = v.InferInput<typeof SupportAnalysis>;

const sceneFields = {
  id: StudioId,
  start: time,
  end: above0,
  quote: trimmedText(1, QUOTE_LENGTH),
  prompt: ClipPrompt,
};
const sceneDetails = {
  /** Search terms for stock footage. */
  stockQuery: v.optional(trimmedText(1, 100)),
  title: v.optional(trimmedText(1, 120)),
  sceneContext: v.optional(trimmedText(1, 400)),
  tags: v.optional(listOf(trimmedText(1, 40), 0, 12)),
  matchedSharedVideo: v.optional(SharedStockVideoItemSchema),
  /** The replaced clip. */
  previousArtifactId: v.optional(StudioId),
};
/** A proposed clip of a plan. Rank 1 is the most important. */
const SupportCandidate = v.object({ ...sceneFields, rank: wholeNumber(1), ...sceneDetails });
export type SupportCandidate = v.InferInput<typeof SupportCandidate>;

export const SupportPlan = v.object({
  id: StudioId,
  analysis: v.optional(SupportAnalysis),
  /** Signature of the timeline for which the plan was created. */
  layoutSignature: v.optional(StudioId),
  candidates: listOf(SupportCandidate, 0, SUPPORT_SCENE_LIMIT),
  /** Number of clips by pace. */
  counts: v.object({ low: integer, medium: integer, high: integer }),
});
export type SupportPlan = v.InferInput<typeof SupportPlan>;

/** A model for generating clips, with its prices by duration in whole seconds. */
export const SupportModel = v.object({
  id: StudioId,
  label: StudioId,
  engine: Engine,
  quality: Quality,
  prices: v.record(v.string(), usdAmount),
});
export type SupportModel = v.InferInput<typeof SupportModel>;

export const SupportOrderInput = v.object({
  botId: StudioId,
  artifactId: StudioId,
  planId: StudioId,
  mode: Mode,
  modelId: StudioId,
  quality: Quality,
  ...spendingApproval,
  replaceExisting: v.optional(v.boolean()),
  batchScope: v.optional(v.picklist(['pending', 'all'])),
  /** The style as last read by the caller. Prevents lost updates. */
  expectedVisualStyle: v.optional(VisualStyle),
  scenes: scenesOf(v.pick(SupportCandidate, ['id', 'prompt', 'previousArtifactId'])),
});
export type SupportOrderInput = v.InferInput<typeof SupportOrderInput>;

/** An accepted order, with the state of the timeline that it refers to. */
export const SupportWorkOrder = v.object({
  planId: StudioId,
  timelineRootId: StudioId,
  baseSignature: StudioId,
  visualStyle: v.optional(VisualStyle),
  keepExisting: v.optional(v.literal(true)),
  targetTotal: v.optional(count),
  mode: Mode,
  modelId: StudioId,
  engine: Engine,
  quality: Quality,
  aspectRatio: AspectRatio,
  approvedUsd: usdAmount,
  scenes: scenesOf(
    v.object({ ...sceneFields, ...sceneDetails, seconds: wholeNumber(1), usd: usdAmount }),
  ),
});
export type SupportWorkOrder = v.InferInput<typeof SupportWorkOrder>;

export const SupportClipOriginSchema = v.picklist(['ai', 'shared_stock', 'stock', 'upload']);
export type SupportClipOrigin = v.InferInput<typeof SupportClipOriginSchema>;

export const SupportStatus = v.object({
  plan: v.nullable(SupportPlan),
  visualStyle: v.optional(VisualStyle),
  models: v.array(SupportModel),
  stockProviders: v.optional(v.array(StockVideoProviderSchema)),
  /** Whether a plan is being created. */
  planning: v.boolean(),
  /** Completed clips, with the candidates that they were created for. */
  delivered: v.array(
    v.object({
      id: StudioId,
      artifactId: StudioId,
      modelId: v.optional(StudioId),
      quality: v.optional(Quality),
      origin: v.optional(SupportClipOriginSchema),
    }),
  ),
  sample: v.nullable(
    v.object({ sceneId: StudioId, artifactId: StudioId, modelId: StudioId, quality: Quality }),
  ),
  order: v.nullable(orderProgress(MODES)),
});
export type SupportStatus = v.InferInput<typeof SupportStatus>;

export const SupportStyleInput = v.object({
  botId: StudioId,
  artifactId: StudioId,
  visualStyle: VisualStyle,
  expectedVisualStyle: VisualStyle,
});
export type SupportStyleInput = v.InferInput<typeof SupportStyleInput>;

export const SupportStyleResult = v.object({ visualStyle: VisualStyle });
export type SupportStyleResult = v.InferInput<typeof SupportStyleResult>;

/** Orders a single clip without a plan. */
export const TimelineCustomClipOrderInput = v.object({
  botId: StudioId,
  artifactId: StudioId,
  replaceSceneId: v.optional(StudioId),
  prompt: trimmedText(4, 2400),
  title: v.optional(trimmedText(0, 120)),
  tags: v.optional(listOf(trimmedText(1, 40), 0, 12)),
  start: time,
  duration: v.picklist([4, 6, 8]),
  modelId: StudioId,
  quality: Quality,
  ...spendingApproval,
});
export type TimelineCustomClipOrderInput = v.InferInput<typeof TimelineCustomClipOrderInput>;
