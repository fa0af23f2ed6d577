import { DESIGN_PRESETS, imageFormat } from '@wemblix/schema/creative';
import {
  activeDesignVersion,
  DESIGN_CANVAS_LIMITS,
  type DesignCanvas,
  type DesignDocument,
  type DesignLayer,
  type DesignTextLayer,
  DesignTextLayerSchema,
  type DesignVersion,
} from '@wemblix/schema/creative/designs';
import { validated } from '@wemblix/schema/shared';
import { truncatePlainText } from '../../../src/text';
import { DESIGN_FONT_OPTIONS, DESIGN_SHADOW_PRESETS } from './designStyles';

// A design shows one of its image versions as its background. Each version has its own canvas and,
// for a video cover, a headline. While a version is active, its headline is an editable text layer;
// on a switch, the text is saved back to the version.

export const DESIGN_ARTIFACT_SUFFIX = '.design.json';

export function designArtifactName(title: string): string {
  const words = title
    .normalize('NFKD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase()
    .replace(/[^a-z\d]+/g, '-')
    .replace(/^-|-$/g, '');
  return `${words.slice(0, 64) || 'diseno'}${DESIGN_ARTIFACT_SUFFIX}`;
}

export const COVER_HEADLINE_LAYER_ID = 'video-cover-headline';
const NAME_LENGTH = 120;

/** A headline across the top of a cover, with the font size adapted to its length. */
export function coverHeadlineLayer(text: string, width: number, height: number): DesignTextLayer {
  const layerWidth = Math.round(0.88 * width);
  const fontSize = Math.round(
    Math.min(0.069 * height, 0.13 * width, (layerWidth * 3.2) / Math.max(text.length, 1)),
  );
  return validated(DesignTextLayerSchema, {
    id: COVER_HEADLINE_LAYER_ID,
    name: truncatePlainText(text, NAME_LENGTH),
    x: Math.round(0.06 * width),
    y: Math.round(0.025 * height),
    width: layerWidth,
    height: Math.round(0.145 * height),
    type: 'text',
    text,
    fontFamily: DESIGN_FONT_OPTIONS[0].family,
    fontSize: Math.max(fontSize, 6),
    fontWeight: 800,
    lineHeight: 1.03,
    textAlign: 'center',
    color: '#FFFFFF',
    strokeColor: '#101010',
    strokeWidth: Math.max(Math.round(0.045 * fontSize), 1),
    textShadow: DESIGN_SHADOW_PRESETS.soft,
  });
}

/** The canvas for an image: that of its format, or one with its aspect ratio. */
export function designCanvasForImage({
  format,
  aspectRatio = '',
}: Pick<DesignVersion, 'format' | 'aspectRatio'>): DesignCanvas | undefined {
  const preset = format && imageFormat(format);
  if (preset) return canvasOf(preset);
  const [, width, height] = /^(\d+):(\d+)$/.exec(aspectRatio) ?? [];
  return canvasOfShape(Number(width), Number(height));
}

type Preset = (typeof DESIGN_PRESETS)[number];
const canvasOf = ({ id, width, height }: Preset): DesignCanvas => ({ preset: id, width, height });

const { min: SHORTEST, max: LONGEST } = DESIGN_CANVAS_LIMITS.size;
/** The approximate height of a custom canvas. */
const USUAL_HEIGHT = 1080;

function canvasOfShape(w: number, h: number): DesignCanvas | undefined {
  if (!w || !h) return undefined;
  const presets = DESIGN_PRESETS.filter(({ width, height }) => width * h === height * w);
  if (presets.length) return canvasOf(presets.reduce((a, b) => (b.width > a.width ? b : a)));

  // Integer multiples preserve the aspect ratio exactly.
  const largest = Math.floor(LONGEST / Math.max(w, h));
  const smallest = Math.max(Math.ceil(SHORTEST / Math.min(w, h)), 1);
  const scale =
    smallest <= largest
      ? Math.min(Math.max(Math.round(USUAL_HEIGHT / h), smallest), largest)
      : Math.min(LONGEST / w, LONGEST / h);
  const [width, height] = [Math.round(w * scale), Math.round(h * scale)];
  const fits = [width, height].every((side) => side >= SHORTEST && side <= LONGEST);
  return fits ? { preset: 'custom', width, height } : undefined;
}

/** Adds an image and makes it active. Removes the oldest one if there are too many. */
export function withDesignVersion(document: DesignDocument, version: DesignVersion) {
  const others = (document.versions ?? []).filter(
    ({ artifactId }) => artifactId !== version.artifactId,
  );
  const longer = { ...document, versions: [...others, version] };
  // Switch first, so that the previous image gets its headline back before it may be removed.
  const shown = showingVersion(longer, version) ?? longer;
  const { versions = [], activeVersion } = shown;
  if (versions.length <= DESIGN_CANVAS_LIMITS.versions) return shown;
  const oldest = versions.find(({ artifactId }) => artifactId !== activeVersion);
  return { ...shown, versions: versions.filter((each) => each !== oldest) };
}

/** Returns undefined if the image doesn't exist, or its headline would exceed the layer limit. */
export function selectDesignVersion(
  document: DesignDocument,
  artifactId: string,
): DesignDocument | undefined {
  const version = document.versions?.find((each) => each.artifactId === artifactId);
  return version && showingVersion(document, version);
}

function showingVersion(
  document: DesignDocument,
  version: DesignVersion,
): DesignDocument | undefined {
  const { artifactId } = version;
  const shown = activeDesignVersion(document);
  const isShown = document.activeVersion === artifactId;
  const canvas = isShown ? undefined : canvasFor(version);

  let { versions = [], layers } = document;
  if (shown && canvas && !isSameCanvas(canvas, document))
    versions = rememberCanvas(versions, document, shown, version);

  const headlines = [shown?.coverHeadline, version.coverHeadline];
  if (!isShown && headlines.some((headline) => headline !== undefined)) {
    const layer = layers.find(isCoverHeadline);
    if (shown?.coverHeadline !== undefined) {
      const coverHeadline = layer?.text ?? '';
      versions = versions.map((each) =>
        each.artifactId === shown.artifactId ? { ...each, coverHeadline } : each,
      );
    }
    layers = layers.filter(({ id }) => id !== COVER_HEADLINE_LAYER_ID);
    if (version.coverHeadline)
      layers = [
        ...layers,
        headlineLayer(version.coverHeadline, canvas ?? document, document, layer),
      ];
    if (layers.length > DESIGN_CANVAS_LIMITS.layers) return undefined;
  }
  return {
    ...document,
    ...canvas,
    versions,
    layers,
    activeVersion: artifactId,
    background: { ...document.background, type: 'image', artifactId },
  };
}

const canvasFor = (version: DesignVersion) =>
  version.canvas ?? (version.fitCanvasToFormat ? designCanvasForImage(version) : undefined);

const isSameCanvas = (a: DesignCanvas, b: DesignCanvas) =>
  a.preset === b.preset && a.width === b.width && a.height === b.height;

/** Saves the current canvas to the previous image and to all others that have none. */
const rememberCanvas = (
  versions: DesignVersion[],
  { preset, width, height }: DesignCanvas,
  left: DesignVersion,
  next: DesignVersion,
) =>
  versions.map((each) => {
    const hasNone = !each.canvas && !each.fitCanvasToFormat && each.artifactId !== next.artifactId;
    return hasNone || each.artifactId === left.artifactId
      ? { ...each, canvas: { preset, width, height } }
      : each;
  });

const isCoverHeadline = (layer: DesignLayer): layer is DesignTextLayer =>
  layer.id === COVER_HEADLINE_LAYER_ID && layer.type === 'text';

type Size = Pick<DesignCanvas, 'width' | 'height'>;

/** Keeps the styling of the previous headline if the canvas has the same size. */
function headlineLayer(
  headline: string,
  { width, height }: Size,
  before: Size,
  old: DesignTextLayer | undefined,
): DesignTextLayer {
  const layer = coverHeadlineLayer(headline, width, height);
  if (!old || width !== before.width || height !== before.height) return layer;
  const isAutomatic = old.fontSize === coverHeadlineLayer(old.text, width, height).fontSize;
  const fontSize = isAutomatic ? layer.fontSize : old.fontSize;
  return { ...old, name: layer.name, text: layer.text, fontSize };
}
