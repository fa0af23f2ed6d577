import * as v from 'valibot';
import { issueTexts, listOf, numberFrom, text, wholeNumber } from '../../shared/fields';
import { DESIGN_PRESETS, DesignPresetIdSchema } from '../designPresets';
import { ImageQualitySchema, NamedImageEngineSchema } from '../imageEngines';
import {
  DESIGN_CANVAS_LIMITS,
  DESIGN_CANVAS_VERSION,
  DesignColorSchema,
  DesignLayerSchema,
  DesignNameSchema,
  PictureId,
  ShortText,
} from './designLayers';

/** Width or height of the canvas. @internal */
export const CanvasSide = wholeNumber(DESIGN_CANVAS_LIMITS.size.min, DESIGN_CANVAS_LIMITS.size.max);

export const DesignBackgroundSchema = v.object({
  type: v.optional(v.picklist(['solid', 'gradient', 'image']), 'solid'),
  color: v.optional(DesignColorSchema, '#0F172A'),
  gradientTo: v.optional(DesignColorSchema),
  gradientAngle: v.optional(numberFrom(0, 360)),
  artifactId: v.optional(ShortText),
});
export type DesignBackground = v.InferOutput<typeof DesignBackgroundSchema>;

export const DesignBrandKitSchema = v.object({
  name: v.optional(ShortText),
  palette: v.optional(listOf(DesignColorSchema, 0, DESIGN_CANVAS_LIMITS.brandColors), []),
  primaryFont: v.optional(ShortText),
  secondaryFont: v.optional(ShortText),
  logoArtifactId: v.optional(ShortText),
});
export type DesignBrandKit = v.InferOutput<typeof DesignBrandKitSchema>;

/** A completed or pending step of the bot's work on a design. */
export const DesignStepSchema = v.object({
  id: DesignNameSchema,
  label: DesignNameSchema,
  state: v.picklist(['done', 'working', 'pending']),
  note: v.optional(text(0, 300)),
});
export type DesignStep = v.InferOutput<typeof DesignStepSchema>;

export const DesignCanvas = v.object({
  preset: DesignPresetIdSchema,
  width: CanvasSide,
  height: CanvasSide,
});
export type DesignCanvas = v.InferOutput<typeof DesignCanvas>;

/** A generated image. Only one version is displayed at a time, as the background. */
export const DesignVersionSchema = v.object({
  artifactId: PictureId,
  engine: v.optional(NamedImageEngineSchema),
  label: v.optional(text(0, 80)),
  model: v.optional(text(0, 160)),
  quality: v.optional(ImageQualitySchema),
  format: v.optional(v.picklist(DESIGN_PRESETS.map(({ id }) => id))),
  /** Canvas of the version, if it differs from that of the document. */
  canvas: v.optional(DesignCanvas),
  /** Derives the canvas from the format of the image until `canvas` is set. */
  fitCanvasToFormat: v.optional(v.literal(true)),
  /**
   * The headline of a hidden version. While the version is displayed, it is a layer of the
   * document.
   */
  coverHeadline: v.optional(text(0, DESIGN_CANVAS_LIMITS.text)),
  aspectRatio: v.optional(text(0, 10)),
  priceUsd: v.optional(numberFrom(0)),
  createdAt: text(0, 40),
});
export type DesignVersion = v.InferOutput<typeof DesignVersionSchema>;

const DocumentFields = v.object({
  version: v.optional(v.literal(DESIGN_CANVAS_VERSION), DESIGN_CANVAS_VERSION),
  title: DesignNameSchema,
  preset: v.optional(DesignPresetIdSchema, 'instagram-post'),
  width: v.optional(CanvasSide, 1080),
  height: v.optional(CanvasSide, 1080),
  background: v.optional(DesignBackgroundSchema, {}),
  layers: v.optional(listOf(DesignLayerSchema, 0, DESIGN_CANVAS_LIMITS.layers), []),
  brandKit: v.optional(DesignBrandKitSchema),
  steps: v.optional(listOf(DesignStepSchema, 0, DESIGN_CANVAS_LIMITS.steps)),
  versions: v.optional(listOf(DesignVersionSchema, 0, DESIGN_CANVAS_LIMITS.versions)),
  activeVersion: v.optional(ShortText),
  focus: v.optional(v.object({ layerId: v.optional(ShortText), note: v.optional(text(0, 200)) })),
});

/** An image edited by a bot: canvas, layers and generated images. */
export const DesignDocumentSchema = v.pipe(
  // `v.object` would accept an array.
  v.custom<v.InferInput<typeof DocumentFields>>((value) => !Array.isArray(value)),
  DocumentFields,
);
export type DesignDocument = v.InferOutput<typeof DesignDocumentSchema>;

export type DesignDocumentResult =
  { ok: true; document: DesignDocument } | { ok: false; error: string };

export function parseDesignDocument(value: unknown): DesignDocumentResult {
  const { success, output, issues } = v.safeParse(DesignDocumentSchema, value);
  if (success) return { ok: true, document: output };
  const [error = 'Invalid design document'] = issueTexts(issues, 'document');
  return { ok: false, error };
}

/** Parses the file of a design. */
export function parseDesignDocumentJson(bytes: Uint8Array): DesignDocumentResult {
  if (bytes.byteLength > DESIGN_CANVAS_LIMITS.bytes)
    return { ok: false, error: 'Design document exceeds size limit.' };
  let value: unknown;
  try {
    value = JSON.parse(new TextDecoder().decode(bytes));
  } catch {
    return { ok: false, error: 'Design document is not valid JSON.' };
  }
  return parseDesignDocument(value);
}

export const activeDesignVersion = ({
  versions,
  activeVersion,
}: Pick<DesignDocument, 'versions' | 'activeVersion'>): DesignVersion | undefined =>
  versions?.find(({ artifactId }) => artifactId === activeVersion);
