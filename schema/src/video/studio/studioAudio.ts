/*
 * Defines the shape and limits of requests and responses for searching, pricing, generating,
 * previewing and importing music and sound effects, and for planning them for a video. Later steps
 * spread the entries of earlier ones: a generate request is a quote request plus spending
 * approval, and an import request is a preview request plus a start time. An effect placement
 * carries a library item or null, while the import of effects takes item ids, so an effect without
 * an item needs one first. Types are inferred from the schemas, so both change together.
 */
import * as v from 'valibot';
import { listOf, numberFrom, text, trimmedText, wholeNumber } from '../../shared/fields';
import { spendingApproval, usdAmount } from '../../shared/spending';
import { above0, time } from './orders';

const ItemId = text(1, 160);
/**
 * Plain entries rather than a `v.object`, so that they can be spread into each request that
 * belongs to a project.
 */
const project = { botId: ItemId, artifactId: ItemId };
const locale = v.picklist(['es', 'en']);
/** Prompt for generating audio. */
const SoundPrompt = trimmedText(2, 600);

export const StudioAudioKindSchema = v.picklist(['music', 'effect']);
export type StudioAudioKind = v.InferInput<typeof StudioAudioKindSchema>;

/**
 * Embedded in search results, quotes, generation results and effect placements, so a new required
 * field here becomes required in all of them.
 */
export const StudioAudioItemSchema = v.object({
  id: v.string(),
  kind: StudioAudioKindSchema,
  title: v.string(),
  durationSeconds: above0,
  scope: v.picklist(['builtin', 'shared', 'private']),
  provider: v.string(),
});
export type StudioAudioItem = v.InferInput<typeof StudioAudioItemSchema>;

/** Current view of the audio library. */
export const StudioAudioFocusSchema = v.object({
  kind: StudioAudioKindSchema,
  query: v.optional(trimmedText(0, 200), ''),
});
export type StudioAudioFocus = v.InferInput<typeof StudioAudioFocusSchema>;

/**
 * Unlike the focus schema, `query` has no default here: if omitted, it stays undefined instead of
 * becoming an empty string.
 */
export const StudioAudioSearchInput = v.object({
  ...project,
  kind: StudioAudioKindSchema,
  query: v.optional(trimmedText(0, 200)),
});
export type StudioAudioSearchInput = v.InferInput<typeof StudioAudioSearchInput>;

export const StudioAudioSearchResult = v.object({
  items: v.array(StudioAudioItemSchema),
  projectItems: v.optional(v.array(StudioAudioItemSchema)),
  /** Items that the project uses. */
  activeItemIds: v.optional(v.array(v.string())),
  canGenerate: v.boolean(),
  canShare: v.boolean(),
});
export type StudioAudioSearchResult = v.InferInput<typeof StudioAudioSearchResult>;

/**
 * The sharing fields are not tied to each other: `share: true` parses without `publicTitle` or
 * `publicPrompt`, so code that reads them must handle their absence.
 */
export const StudioAudioQuoteInput = v.object({
  ...project,
  kind: StudioAudioKindSchema,
  prompt: SoundPrompt,
  durationSeconds: numberFrom(0.5, 600),
  /** Shares the new item with other users, with its own title and prompt. */
  share: v.optional(v.boolean()),
  publicTitle: v.optional(trimmedText(2, 120)),
  publicPrompt: v.optional(SoundPrompt),
  variant: v.optional(v.boolean()),
});
export type StudioAudioQuoteInput = v.InferInput<typeof StudioAudioQuoteInput>;

export const StudioAudioQuoteResult = v.object({
  priceUsd: usdAmount,
  /** An existing item that matches the request. */
  existing: v.nullable(StudioAudioItemSchema),
  canShare: v.boolean(),
});
export type StudioAudioQuoteResult = v.InferInput<typeof StudioAudioQuoteResult>;

/**
 * Spreading the quote entries keeps both requests aligned: a field added to the quote is accepted
 * here too, and the same request can be priced and then ordered.
 */
export const StudioAudioGenerateInput = v.object({
  ...StudioAudioQuoteInput.entries,
  ...spendingApproval,
});
export type StudioAudioGenerateInput = v.InferInput<typeof StudioAudioGenerateInput>;

export const StudioAudioGenerateResult = v.object({
  item: StudioAudioItemSchema,
  reused: v.boolean(),
  chargedUsd: usdAmount,
});
export type StudioAudioGenerateResult = v.InferInput<typeof StudioAudioGenerateResult>;

export const StudioAudioPreviewInput = v.object({ ...project, itemId: ItemId });
export type StudioAudioPreviewInput = v.InferInput<typeof StudioAudioPreviewInput>;

export const StudioAudioPreviewResult = v.object({
  contentBase64: v.string(),
  mimeType: v.string(),
});
export type StudioAudioPreviewResult = v.InferInput<typeof StudioAudioPreviewResult>;

export const StudioAudioImportInput = v.object({
  ...StudioAudioPreviewInput.entries,
  start: time,
});
export type StudioAudioImportInput = v.InferInput<typeof StudioAudioImportInput>;

/** Events that a sound effect can emphasize. */
export const StudioEffectTrigger = v.picklist([
  'transition',
  'sceneCut',
  'supportIn',
  'supportOut',
  'muteStart',
  'muteEnd',
]);
export type StudioEffectTrigger = v.InferInput<typeof StudioEffectTrigger>;

export const StudioEffectDensity = v.picklist(['subtle', 'balanced', 'high', 'overloaded']);
export type StudioEffectDensity = v.InferInput<typeof StudioEffectDensity>;

/**
 * `v.optional` in the music direction only covers undefined. A style outside this list therefore
 * fails the whole direction instead of being dropped.
 */
export const StudioMusicStyle = v.picklist([
  'jazzLounge',
  'deepHouse',
  'nuDisco',
  'lofi',
  'cinematic',
  'corporate',
  'upbeat',
  'electronic',
  'acoustic',
  'classical',
  'ambient',
]);
export type StudioMusicStyle = v.InferInput<typeof StudioMusicStyle>;

export const StudioMusicMood = v.picklist([
  'inspiring',
  'calm',
  'energetic',
  'dramatic',
  'luxury',
  'warm',
]);
export type StudioMusicMood = v.InferInput<typeof StudioMusicMood>;

export const StudioMusicTempo = v.picklist(['slow', 'medium', 'fast']);
export type StudioMusicTempo = v.InferInput<typeof StudioMusicTempo>;

/**
 * The effect plan input spreads these entries, so a field added here also becomes part of that
 * request.
 */
export const StudioMusicPlanInput = v.object({ ...project, locale });
export type StudioMusicPlanInput = v.InferInput<typeof StudioMusicPlanInput>;

/** Suggested music for a whole video. */
export const StudioMusicDirection = v.object({
  title: trimmedText(2, 100),
  prompt: trimmedText(10, 600),
  style: v.optional(StudioMusicStyle),
  mood: v.optional(StudioMusicMood),
  tempo: v.optional(StudioMusicTempo),
  recommendedLibraryId: v.nullish(trimmedText(1, 200)),
  recommendedReason: v.nullish(trimmedText(2, 200)),
});
export type StudioMusicDirection = v.InferInput<typeof StudioMusicDirection>;

export const StudioMusicPlan = v.object({
  ...StudioMusicDirection.entries,
  durationSeconds: above0,
});
export type StudioMusicPlan = v.InferInput<typeof StudioMusicPlan>;

/**
 * Shared by the effect plan request, the placements and the import, so that a full plan of 200
 * effects still fits into one import.
 */
const MAX_EFFECTS = 200;

/**
 * The limit for `triggers` comes from the picklist, currently 6, and grows with it. The optional
 * fields have no defaults, so an omitted `density` or `maxEffects` reaches the consumer as
 * undefined.
 */
export const StudioEffectPlanInput = v.object({
  ...StudioMusicPlanInput.entries,
  triggers: v.optional(listOf(StudioEffectTrigger, 1, StudioEffectTrigger.options.length)),
  density: v.optional(StudioEffectDensity),
  maxEffects: v.optional(wholeNumber(1, MAX_EFFECTS)),
  /** Prefers items of the library to generated ones. */
  preferLibrary: v.optional(v.boolean()),
  replaceExisting: v.optional(v.boolean()),
});
export type StudioEffectPlanInput = v.InferInput<typeof StudioEffectPlanInput>;

/**
 * Common to placements and directions. Durations are whole seconds from 1 to 10, so 2.5 is refused
 * here although a quote request accepts it.
 */
const effect = {
  title: trimmedText(1, 120),
  prompt: SoundPrompt,
  durationSeconds: wholeNumber(1, 10),
};

export const StudioEffectPlacements = listOf(
  v.object({
    id: text(1),
    start: time,
    ...effect,
    /** Null if the effect must be generated. */
    item: v.nullable(StudioAudioItemSchema),
    triggers: v.optional(v.array(StudioEffectTrigger)),
  }),
  0,
  MAX_EFFECTS,
);
export type StudioEffectPlacements = v.InferInput<typeof StudioEffectPlacements>;

/** Effects by the indexes of their positions and of the library's items. */
export const StudioEffectDirections = listOf(
  v.object({ slot: wholeNumber(0), libraryIndex: v.nullable(wholeNumber(0)), ...effect }),
  0,
  64,
);
/**
 * Both indexes start at 0, so `libraryIndex` must be compared with null: a truthiness test would
 * treat the first library item as missing.
 */
export type StudioEffectDirections = v.InferInput<typeof StudioEffectDirections>;

/**
 * Needs at least one placement, whereas a plan may be empty. `itemId` allows 240 characters, not
 * the 160 of `ItemId`, so swapping in that schema would refuse longer ids.
 */
export const StudioEffectImportInput = v.object({
  ...project,
  replaceExisting: v.optional(v.boolean()),
  placements: listOf(v.object({ itemId: text(1, 240), start: time }), 1, MAX_EFFECTS),
});
export type StudioEffectImportInput = v.InferInput<typeof StudioEffectImportInput>;
