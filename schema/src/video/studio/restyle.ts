/*
 * Defines the data of a restyle from analysis to accepted order, as valibot schemas with their
 * input types. A stretch gains a prompt to become a scene, a plan holds the scenes for an
 * analysis, and an order refers to the plan by id and sends back scene ids and prompts. The
 * accepted order repeats the full scenes with seconds and price. Lists of scenes share one limit,
 * and the modes are shared by orders and their progress.
 */
import * as v from 'valibot';
import { listOf, rules, text, trimmedText, wholeNumber } from '../../shared/fields';
import { spendingApproval, usdAmount } from '../../shared/spending';
import { above0, orderProgress, Quality, StudioId, time } from './orders';
import { SUPPORT_SCENE_LIMIT } from './supportClips';
import { QUOTE_LENGTH } from './transcript';

// A restyle replaces parts ("stretches") of the original footage by generated footage in another
// style.

export const RESTYLE_RUN_PREFIX = 'video-restyle:';
/**
 * Tied to the limit of support clips, so a change there also changes how many stretches are
 * offered here.
 */
export const RESTYLE_SCENE_LIMIT = SUPPORT_SCENE_LIMIT;
/** Minimum duration of generated clips, and of the displayed part of them, in seconds. */
export const RESTYLE_MIN_SECONDS = 4;
export const RESTYLE_CLIP_MIN_SECONDS = 1;

/**
 * Kept as a tuple because `orderProgress` needs the values themselves, not a finished schema.
 */
const MODES = ['sample', 'batch'] as const;
const Mode = v.picklist(MODES);
/**
 * At least one scene is required, so an empty plan or order is refused.
 */
const scenesOf = <const S extends v.GenericSchema>(scene: S) =>
  listOf(scene, 1, RESTYLE_SCENE_LIMIT);

export const RestyleStretch = v.object({
  id: StudioId,
  start: time,
  end: above0,
  /** Transcript of the stretch. */
  quote: trimmedText(0, QUOTE_LENGTH),
});
export type RestyleStretch = v.InferInput<typeof RestyleStretch>;

export const RestyleScene = v.object({ ...RestyleStretch.entries, prompt: trimmedText(1, 600) });
export type RestyleScene = v.InferInput<typeof RestyleScene>;

export const RestyleAnalysis = v.pipe(
  v.object({
    scope: v.picklist(['all', 'moments']),
    count: v.optional(wholeNumber(1, RESTYLE_SCENE_LIMIT)),
    /** The user's description of the style. */
    idea: v.optional(trimmedText(0, 300)),
  }),
  rules(({ scope, count }, refuse) => {
    // Both sides must agree: { scope: 'moments' } is refused for lack of a count, { scope: 'all',
    // count: 8 } for having one, and { scope: 'all' } passes.
    if ((scope === 'moments') !== (count !== undefined))
      refuse('Only the moments scope takes a count, and it needs one.');
  }),
);
export type RestyleAnalysis = v.InferInput<typeof RestyleAnalysis>;

export const RestylePlan = v.object({
  id: StudioId,
  analysis: RestyleAnalysis,
  scenes: scenesOf(RestyleScene),
});
export type RestylePlan = v.InferInput<typeof RestylePlan>;

export const RestyleQuality = v.object({
  quality: Quality,
  resolution: v.optional(text(0, 20)),
  /** By duration in whole seconds, such as "4". */
  prices: v.record(v.string(), usdAmount),
});
export type RestyleQuality = v.InferInput<typeof RestyleQuality>;

/**
 * `restyleSceneQuote` raises short stretches to `minSeconds` and gives no price above
 * `maxSeconds`, even if the table has one.
 */
export const RestyleOptions = v.object({
  minSeconds: wholeNumber(1),
  maxSeconds: wholeNumber(1),
  defaultQuality: Quality,
  qualities: listOf(RestyleQuality, 1),
});
export type RestyleOptions = v.InferInput<typeof RestyleOptions>;

export const RestyleOrderProgress = orderProgress(MODES);
export type RestyleOrderProgress = v.InferInput<typeof RestyleOrderProgress>;

/**
 * `plan` and `order` must be present and are null when there is none, whereas `options` may be
 * left out.
 */
export const RestyleStatus = v.object({
  options: v.optional(RestyleOptions),
  plan: v.nullable(RestylePlan),
  /** Whether a plan is being created. */
  planning: v.boolean(),
  order: v.nullable(RestyleOrderProgress),
});
export type RestyleStatus = v.InferInput<typeof RestyleStatus>;

/**
 * Scenes carry only id and prompt. Times sent along are dropped by the parse, so they have to come
 * from elsewhere, such as the plan.
 */
export const RestyleOrderInput = v.object({
  botId: StudioId,
  artifactId: StudioId,
  planId: StudioId,
  mode: Mode,
  quality: Quality,
  ...spendingApproval,
  scenes: scenesOf(v.pick(RestyleScene, ['id', 'prompt'])),
});
export type RestyleOrderInput = v.InferInput<typeof RestyleOrderInput>;

/** An accepted order, with the state of the timeline that it refers to. */
export const RestyleWorkOrder = v.object({
  planId: StudioId,
  timelineRootId: StudioId,
  baseSignature: StudioId,
  mode: Mode,
  quality: Quality,
  approvedUsd: usdAmount,
  scenes: scenesOf(v.object({ ...RestyleScene.entries, seconds: wholeNumber(1), usd: usdAmount })),
});
export type RestyleWorkOrder = v.InferInput<typeof RestyleWorkOrder>;
