/*
 * Defines the requests and responses for support clips that come from stock providers, from the
 * shared library or from uploads, and for removing a clip. Search results supply the ids that the
 * apply requests send back. Stock footage and batches always target scenes of a plan, while a
 * single shared clip or an upload may instead be placed at a free time, which `hasPlace` checks
 * after the object itself has been validated.
 */
import * as v from 'valibot';
import { listOf, rules, text, trimmedText, wholeNumber } from '../../shared/fields';
import { WebAddress } from '../../shared/webAddress';
import { AspectRatio, above0, ClipPrompt, StudioId, time } from './orders';
import { StockVideoProviderSchema } from './stockProviders';
import { SharedStockVideoItemSchema, SUPPORT_SCENE_LIMIT } from './supportClips';

// Support clips that are not generated: stock footage, clips of other projects, and uploads.

/** Numeric id at the stock provider. */
const StockVideoId = v.pipe(v.string(), v.regex(/^\d{1,16}$/, 'Expected the number of a video'));
const project = { botId: StudioId, artifactId: StudioId };
const prompt = v.optional(ClipPrompt);
const replaceExisting = v.optional(v.boolean());

/** A clip must be placed either in a planned scene or at a time. */
const hasPlace = <T extends { sceneId?: string | undefined; start?: number | undefined }>() =>
  rules<T>(({ sceneId, start }, refuse) => {
    // Compares with undefined because 0 is a valid start: `{ start: 0 }` passes and an empty place
    // is refused. Giving both fields is accepted, so the consumer decides which one takes
    // precedence.
    if (sceneId === undefined && start === undefined)
      refuse('Either sceneId or start must be provided');
  });

/**
 * Width and height are at least 1, so an aspect ratio can be computed without dividing by zero.
 */
export const StockVideoClipSchema = v.object({
  provider: StockVideoProviderSchema,
  videoId: StockVideoId,
  title: text(1, 200),
  author: text(1, 160),
  authorUrl: v.optional(WebAddress),
  pageUrl: WebAddress,
  thumbnailUrl: WebAddress,
  width: wholeNumber(1),
  height: wholeNumber(1),
  durationSeconds: above0,
});
export type StockVideoClip = v.InferInput<typeof StockVideoClipSchema>;

export const StockVideoSearchResultSchema = v.object({
  /** The searched providers. */
  providers: v.array(StockVideoProviderSchema),
  clips: listOf(StockVideoClipSchema, 0, 24),
});
export type StockVideoSearchResult = v.InferInput<typeof StockVideoSearchResultSchema>;

/**
 * A clip is identified by `provider` and `videoId` together, as a number is only meaningful within
 * its provider. Other details from the search are not part of the request, and `v.object` drops
 * unknown keys.
 */
export const StockVideoApplyInput = v.object({
  ...project,
  planId: StudioId,
  sceneId: StudioId,
  provider: StockVideoProviderSchema,
  videoId: StockVideoId,
  prompt,
  replaceExisting,
});
export type StockVideoApplyInput = v.InferInput<typeof StockVideoApplyInput>;

export const SharedStockSearchInput = v.object({
  ...project,
  query: v.optional(trimmedText(0, 200)),
  preferQuery: v.optional(trimmedText(0, 200)),
  tag: v.optional(trimmedText(0, 40)),
  aspectRatio: v.optional(AspectRatio),
  limit: v.optional(wholeNumber(1, 48)),
});
export type SharedStockSearchInput = v.InferInput<typeof SharedStockSearchInput>;

export const SharedStockSearchResult = v.object({
  items: v.array(SharedStockVideoItemSchema),
  popularTags: listOf(text(0, 40), 0, 24),
  /** Number of all matches, including those on other pages. */
  totalCount: wholeNumber(0),
  /** Videos that the project already contains. */
  usedSharedVideoIds: v.optional(v.array(StudioId)),
});
export type SharedStockSearchResult = v.InferInput<typeof SharedStockSearchResult>;

/**
 * The place check belongs to the pipe, not to the entries: spreading the entries into another
 * object would lose it. A duration of 30 seconds passes, 30.5 does not.
 */
export const SharedStockApplyInput = v.pipe(
  v.object({
    ...project,
    sharedVideoId: StudioId,
    planId: v.optional(StudioId),
    sceneId: v.optional(StudioId),
    start: v.optional(time),
    duration: v.optional(v.pipe(above0, v.maxValue(30))),
    prompt,
    replaceExisting,
  }),
  hasPlace(),
);
export type SharedStockApplyInput = v.InferInput<typeof SharedStockApplyInput>;

/**
 * Each match must name its scene, so `hasPlace` is not needed. The upper limit is that of a plan,
 * which lets one request fill every scene.
 */
export const SharedStockApplyBatchInput = v.object({
  ...project,
  planId: StudioId,
  matches: listOf(
    v.object({ sceneId: StudioId, sharedVideoId: StudioId, prompt }),
    1,
    SUPPORT_SCENE_LIMIT,
  ),
});
export type SharedStockApplyBatchInput = v.InferInput<typeof SharedStockApplyBatchInput>;

/**
 * Allows up to 60 seconds, twice the limit for shared clips, and has no `replaceExisting` option.
 */
export const UploadSupportClipInput = v.pipe(
  v.object({
    ...project,
    sourceArtifactId: StudioId,
    planId: v.optional(StudioId),
    sceneId: v.optional(StudioId),
    start: v.optional(time),
    duration: v.optional(v.pipe(above0, v.maxValue(60))),
    prompt,
  }),
  hasPlace(),
);
export type UploadSupportClipInput = v.InferInput<typeof UploadSupportClipInput>;

export const RemoveSupportClipInput = v.object({ ...project, sceneId: StudioId });
export type RemoveSupportClipInput = v.InferInput<typeof RemoveSupportClipInput>;
