// The confirmation before a bot generates images: formats, number, engine and price.
import * as v from 'valibot';
import { listOf, text, trimmedText, wholeNumber } from '../shared/fields';
import { areDistinct } from '../shared/lists';
import { spendingApproval, usdAmount } from '../shared/spending';
import { DESIGN_PRESETS } from './designPresets';
import { ImageEngineSchema, ImageQualitySchema, NamedImageEngineSchema } from './imageEngines';

export const IMAGE_ASPECT_RATIOS = ['1:1', '4:5', '3:4', '9:16', '16:9', '4:3', '3:2'] as const;
export type ImageAspectRatio = (typeof IMAGE_ASPECT_RATIOS)[number];

/** Whether images are added to a new design, or as versions of the open one. */
export const IMAGE_DESIGN_CHOICES = ['new', 'open'] as const;
export const ImageDesignChoiceSchema = v.picklist(IMAGE_DESIGN_CHOICES);
export type ImageDesignChoice = v.InferInput<typeof ImageDesignChoiceSchema>;

export const IMAGE_FORMAT_IDS = DESIGN_PRESETS.map(({ id }) => id);
export const ImageFormatIdSchema = v.picklist(IMAGE_FORMAT_IDS);
export type ImageFormatId = v.InferInput<typeof ImageFormatIdSchema>;

/** Aspect ratio of the generated image: the closest one that the engines support. */
export const IMAGE_FORMAT_RATIOS: Readonly<Record<ImageFormatId, ImageAspectRatio>> = {
  'instagram-post': '1:1',
  'instagram-portrait': '4:5',
  'instagram-story': '9:16',
  'facebook-ad': '16:9',
  'youtube-thumbnail': '16:9',
  presentation: '16:9',
  'flyer-a4': '3:4',
};

export const imageFormat = (id: string) => DESIGN_PRESETS.find((preset) => preset.id === id);

export const IMAGE_REQUEST_MAX_IMAGES = 8;
/** Maximum for each combination of format and pick. */
export const IMAGE_REQUEST_MAX_VERSIONS = 4;

/** Number of images of a selection. Without a format, it counts as one. */
export function selectedImageCount(selection: {
  readonly formats: readonly unknown[];
  readonly versions: number;
  readonly picks?: readonly { readonly versions?: number }[];
}): number {
  const { formats, versions, picks } = selection;
  const perFormat = picks
    ? picks.reduce((sum, pick) => sum + (pick.versions ?? versions), 0)
    : versions;
  return (formats.length || 1) * perFormat;
}

const versions = wholeNumber(1, IMAGE_REQUEST_MAX_VERSIONS);
const artifactId = text(1, 200);
const flag = v.optional(v.literal(true));

/** An engine with a quality. `versions` is set if the grid offers quantities. */
export const ImagePickSchema = v.object({
  engine: NamedImageEngineSchema,
  quality: ImageQualitySchema,
  versions: v.optional(versions),
});
export type ImagePick = v.InferInput<typeof ImagePickSchema>;

export const ImageBrandLogoSchema = v.variant('mode', [
  v.strictObject({ mode: v.literal('omit') }),
  v.strictObject({ mode: v.literal('asset'), artifactId }),
]);
export type ImageBrandLogo = v.InferInput<typeof ImageBrandLogoSchema>;

/** The images to generate. */
export const ImageSelectionSchema = v.config(
  v.pipe(
    v.object({
      formats: listOf(ImageFormatIdSchema, 0, 8),
      versions,
      quality: v.optional(ImageQualitySchema),
      engine: v.optional(ImageEngineSchema),
      picks: v.optional(listOf(ImagePickSchema, 1, 8)),
      design: v.optional(ImageDesignChoiceSchema),
      brandLogo: v.optional(ImageBrandLogoSchema),
    }),
    v.check((selection) => {
      const picks = selection.picks ?? [];
      const counted = picks.filter((pick) => pick.versions !== undefined).length;
      return (
        areDistinct(selection.formats) &&
        areDistinct(picks.map(({ engine, quality }) => `${engine} ${quality}`)) &&
        (!counted || (selection.versions === 1 && counted === picks.length)) &&
        selectedImageCount(selection) <= IMAGE_REQUEST_MAX_IMAGES
      );
    }, 'A request makes at most eight images, each format and each pick once'),
  ),
  { abortPipeEarly: true },
);
export type ImageSelection = v.InferInput<typeof ImageSelectionSchema>;

/** A grid of engines (rows) and qualities (columns) for selecting picks. */
const GridSchema = v.config(
  v.pipe(
    v.object({
      engines: listOf(NamedImageEngineSchema, 1),
      qualities: listOf(ImageQualitySchema, 1),
      quantities: flag,
      pricedOnly: flag,
    }),
    v.check(({ engines, quantities }) => quantities === true || engines.length > 1),
  ),
  { abortPipeEarly: true },
);

/** Options of the user. Absent options are fixed. */
const OfferSchema = v.object({
  formats: v.optional(v.array(ImageFormatIdSchema)),
  brandLogos: v.optional(
    v.object({
      assets: listOf(v.object({ artifactId, name: text(1) }), 0, 25),
      /** Where to store an uploaded logo. */
      uploadTo: v.union([v.object({ botId: text(1) }), v.object({ groupId: text(1) })]),
    }),
  ),
  versions: flag,
  design: flag,
  qualities: v.optional(v.array(ImageQualitySchema)),
  engines: v.optional(v.array(ImageEngineSchema)),
  grid: v.optional(GridSchema),
});

const LabelsSchema = v.record(v.string(), v.string());

export const ImageRequestSchema = v.object({
  /** Selecting options or approving the final prompt. Absent if a single step does both. */
  stage: v.optional(v.picklist(['plan', 'review'])),
  planId: v.optional(text(1)),
  /** The user's selection for a previous plan. */
  previousSelection: v.optional(ImageSelectionSchema),
  creativeDirection: v.optional(v.string()),
  description: v.optional(text(0, 500)),
  prompt: v.optional(text(1)),
  referenceMode: v.optional(v.picklist(['preserve', 'edit'])),
  reference: v.optional(
    v.object({
      name: text(1),
      artifactId: v.optional(text(1)),
      mimeType: v.optional(v.string()),
    }),
  ),
  artwork: v.optional(
    v.object({
      headline: v.string(),
      logoName: v.optional(v.string()),
      adStyle: v.optional(v.picklist(['editorial', 'bold', 'minimal'])),
      accent: v.optional(v.pipe(v.string(), v.regex(/^#[\da-f]{6}$/i))),
      emphasis: v.optional(trimmedText(1, 90)),
    }),
  ),
  /** The bot's proposal until the user answers, then the user's selection. */
  selection: ImageSelectionSchema,
  /** Price per image, by engine and quality. */
  unitUsd: v.record(v.string(), v.record(v.string(), usdAmount)),
  labels: v.object({ formats: LabelsSchema, qualities: LabelsSchema, engines: LabelsSchema }),
  offer: v.optional(OfferSchema),
});
export type ImageRequest = v.InferInput<typeof ImageRequestSchema>;

export const REEL_COVER_RUN_PREFIX = 'video-cover:';

/** Generates cover images for a video, within a design. */
export const GenerateReelCoverInput = v.config(
  v.pipe(
    v.object({
      botId: text(1),
      artifactId: text(1),
      videoBotId: text(1),
      videoArtifactId: text(1),
      headline: trimmedText(1, 72),
      referenceArtifactId: text(1),
      prompt: trimmedText(1, 3200),
      format: ImageFormatIdSchema,
      picks: listOf(v.object({ ...ImagePickSchema.entries, versions }), 1, 8),
      automatic: flag,
      approvedModels: v.record(v.string(), text(1, 200)),
      ...spendingApproval,
    }),
    v.check(({ format, picks }) =>
      v.is(ImageSelectionSchema, { formats: [format], versions: 1, picks }),
    ),
  ),
  { abortPipeEarly: true },
);
export type GenerateReelCoverInput = v.InferInput<typeof GenerateReelCoverInput>;

export const ReelCoverProgress = v.object({
  status: v.picklist(['idle', 'running', 'completed', 'failed']),
  runId: v.optional(v.string()),
  error: v.optional(v.string()),
});
export type ReelCoverProgress = v.InferInput<typeof ReelCoverProgress>;
