/*
 * Checks the layers of a design and fills in what the input leaves out. Text, shape and image
 * layers spread the same base fields and add their own, and the union at the end selects one of
 * the three by `type`. Most optional fields have a default, so a parsed layer holds more than its
 * input did. The layer types are therefore inferred from the output, where such fields are
 * required. The limits and small field schemas at the top are exported for use beyond the layers.
 */
import * as v from 'valibot';
import { numberFrom, text, trimmedText } from '../../shared/fields';

export const DESIGN_CANVAS_VERSION = 1;

/**
 * The maximums are inclusive. The tests expect a file of exactly 524,288 bytes to pass the size
 * check and one of 524,289 to fail it, and they refuse a design with 101 layers.
 */
export const DESIGN_CANVAS_LIMITS = {
  bytes: 524_288,
  layers: 100,
  steps: 30,
  brandColors: 12,
  /** Width and height in pixels. */
  size: { min: 64, max: 4096 },
  text: 2000,
  title: 200,
  versions: 60,
} as const;

/** A CSS color, including "transparent". @internal */
export const DesignColorSchema = trimmedText(1, 40);
/** @internal */
export const DesignNameSchema = trimmedText(1, DESIGN_CANVAS_LIMITS.title);
/** @internal */
export const ShortText = text(0, 120);
/** The image of a layer or a version. @internal */
export const PictureId = text(1, 120);

const Color = DesignColorSchema;
const degrees = numberFrom(0, 360);
/**
 * The default replaces an absent or undefined value. An explicit null is refused.
 */
const flag = (byDefault: boolean) => v.optional(v.boolean(), byDefault);
/**
 * Valibot runs the default through the same range check, so `byDefault` must lie between `min` and
 * `max`, or every input without the field would fail.
 */
const within = (min: number, max: number, byDefault: number) =>
  v.optional(numberFrom(min, max), byDefault);

export const DesignBlendModeSchema = v.picklist([
  'normal',
  'multiply',
  'screen',
  'overlay',
  'soft-light',
]);
export type DesignBlendMode = v.InferInput<typeof DesignBlendModeSchema>;

/**
 * An empty object is a complete shadow: `{}` becomes #000000 with opacity 0.45, blur 16 and
 * offsets 0 and 8. The layers wrap this schema in an optional without a default, so a layer
 * without the key has no shadow.
 */
export const DesignShadowSchema = v.object({
  color: v.optional(Color, '#000000'),
  opacity: within(0, 1, 0.45),
  blur: within(0, 120, 16),
  offsetX: within(-120, 120, 0),
  offsetY: within(-120, 120, 8),
});
export type DesignShadow = v.InferOutput<typeof DesignShadowSchema>;

/** Position and size in pixels of the canvas. A layer can exceed the edges. */
const layerFields = {
  id: DesignNameSchema,
  name: v.optional(ShortText),
  x: numberFrom(-4096, 8192),
  y: numberFrom(-4096, 8192),
  width: numberFrom(4, 8192),
  height: numberFrom(4, 8192),
  rotation: within(-360, 360, 0),
  opacity: within(0, 1, 1),
  visible: flag(true),
  locked: flag(false),
};

/**
 * Beyond the required base fields, `type` and `text` are enough, and `text` may be empty. Font
 * weights are a fixed list, so 450 is refused although it lies between 400 and 800. Colors without
 * a default stay undefined after parsing. Unknown keys are dropped.
 */
export const DesignTextLayerSchema = v.object({
  ...layerFields,
  type: v.literal('text'),
  text: text(0, DESIGN_CANVAS_LIMITS.text),
  fontFamily: v.optional(ShortText, 'Inter, system-ui, sans-serif'),
  fontSize: within(6, 600, 64),
  fontWeight: v.optional(v.picklist([400, 500, 600, 700, 800]), 700),
  fontStyle: v.optional(v.picklist(['normal', 'italic']), 'normal'),
  textAlign: v.optional(v.picklist(['left', 'center', 'right']), 'left'),
  lineHeight: within(0.6, 3, 1.15),
  letterSpacing: within(-20, 80, 0),
  textTransform: v.optional(v.picklist(['none', 'uppercase', 'lowercase', 'capitalize']), 'none'),
  underline: flag(false),
  strikethrough: flag(false),
  color: v.optional(Color, '#FFFFFF'),
  strokeColor: v.optional(Color),
  strokeWidth: within(0, 32, 0),
  textShadow: v.optional(DesignShadowSchema),
  backgroundColor: v.optional(Color),
  backgroundGradientTo: v.optional(Color),
  backgroundGradientAngle: v.optional(degrees, 135),
  borderColor: v.optional(Color),
  borderWidth: within(0, 32, 0),
  boxShadow: v.optional(DesignShadowSchema),
  padding: within(0, 120, 0),
  borderRadius: within(0, 400, 0),
});
export type DesignTextLayer = v.InferOutput<typeof DesignTextLayerSchema>;

/**
 * Needs nothing but `type` beyond the required base fields: `{ id, x, y, width, height, type:
 * 'shape' }` becomes a rounded shape filled with #3B82F6, with a radius of 24.
 */
export const DesignShapeLayerSchema = v.object({
  ...layerFields,
  type: v.literal('shape'),
  shape: v.optional(v.picklist(['rect', 'rounded', 'circle', 'pill', 'line']), 'rounded'),
  fill: v.optional(Color, '#3B82F6'),
  fillGradientTo: v.optional(Color),
  fillGradientAngle: v.optional(degrees, 135),
  stroke: v.optional(Color),
  strokeWidth: within(0, 64, 0),
  borderRadius: within(0, 1000, 24),
  shadow: v.optional(DesignShadowSchema),
  blendMode: v.optional(DesignBlendModeSchema, 'normal'),
});
export type DesignShapeLayer = v.InferOutput<typeof DesignShapeLayerSchema>;

/**
 * `artifactId` is required and cannot be empty. The defaults of the picture adjustments, 1 for
 * brightness, contrast and saturate and 0 for grayscale and blur, are the neutral values of the
 * CSS filters with these names.
 */
export const DesignImageLayerSchema = v.object({
  ...layerFields,
  type: v.literal('image'),
  artifactId: PictureId,
  originalArtifactId: v.optional(ShortText),
  backgroundRemoved: flag(false),
  fit: v.optional(v.picklist(['cover', 'contain']), 'cover'),
  borderRadius: within(0, 2048, 0),
  strokeColor: v.optional(Color),
  strokeWidth: within(0, 48, 0),
  shadow: v.optional(DesignShadowSchema),
  flipX: flag(false),
  flipY: flag(false),
  brightness: within(0, 2, 1),
  contrast: within(0, 2, 1),
  saturate: within(0, 2, 1),
  grayscale: within(0, 1, 0),
  blur: within(0, 40, 0),
  blendMode: v.optional(DesignBlendModeSchema, 'normal'),
  prompt: v.optional(text(0, 1000)),
});
export type DesignImageLayer = v.InferOutput<typeof DesignImageLayerSchema>;

/**
 * `type` is read first, so errors concern the selected schema alone. An unlisted value such as
 * 'video' is reported at `type` itself. A new kind of layer must be added here to be accepted.
 */
export const DesignLayerSchema = v.variant('type', [
  DesignTextLayerSchema,
  DesignShapeLayerSchema,
  DesignImageLayerSchema,
]);
export type DesignLayer = v.InferOutput<typeof DesignLayerSchema>;
