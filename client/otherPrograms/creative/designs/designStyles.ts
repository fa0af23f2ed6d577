/*
 * Holds the fonts, shadows and text styles on offer for design layers, and applies them. A preset
 * is looked up by name and spread over a copy of the layer, and fields that end up `undefined` are
 * then removed, so a preset can clear settings as well as set them. Unknown names leave a layer as
 * it is. The color and letter case helpers work on plain strings and are independent of the
 * presets.
 */
import type { DesignLayer, DesignShadow, DesignTextLayer } from '@wemblix/schema/creative/designs';

/** The available fonts. The design studio is in Spanish. */
export const DESIGN_FONT_OPTIONS = [
  {
    id: 'sans',
    label: 'Moderna (Sans)',
    family: "Inter, -apple-system, BlinkMacSystemFont, 'Segoe UI', system-ui, sans-serif",
  },
  {
    id: 'impact',
    label: 'Impacto (Display)',
    family: "Impact, 'Arial Black', 'Helvetica Neue', sans-serif",
  },
  {
    id: 'editorial',
    label: 'Editorial (Serif)',
    family: "Georgia, 'Times New Roman', serif",
  },
  {
    id: 'geometric',
    label: 'Geométrica',
    family: "'Avenir Next', 'Trebuchet MS', 'Segoe UI', sans-serif",
  },
  {
    id: 'mono',
    label: 'Técnica (Mono)',
    family: "'JetBrains Mono', ui-monospace, SFMono-Regular, Menlo, monospace",
  },
  {
    id: 'script',
    label: 'Manuscrita',
    family: "'Brush Script MT', 'Snell Roundhand', 'Segoe Script', cursive",
  },
] as const;

const shadow = (
  color: string,
  opacity: number,
  blur: number,
  offsetX: number,
  offsetY: number,
): DesignShadow => ({ color, opacity, blur, offsetX, offsetY });

/**
 * Layers receive these objects themselves rather than copies, so a shadow must be replaced, not
 * modified in place; otherwise the preset and other layers using it would change too. "none" is a
 * real entry whose value clears the shadow.
 */
export const DESIGN_SHADOW_PRESETS = {
  none: undefined,
  soft: shadow('#000000', 0.35, 20, 0, 10),
  floating: shadow('#000000', 0.48, 36, 0, 18),
  dramatic: shadow('#000000', 0.68, 42, 10, 20),
  sticker: shadow('#FFFFFF', 0.92, 16, 0, 0),
};

/**
 * Shared by the presets ending in "-cta". It is spread first so that they can override it:
 * "glow-cta" raises the weight to 800, and "outline-cta" sets a border width of 3.
 */
const button = {
  fontWeight: 700,
  textAlign: 'center',
  borderWidth: 0,
  padding: 18,
  borderRadius: 400,
} as const;

/** Text styles. A field set to `undefined` is cleared; a missing field keeps its value. */
export const DESIGN_TEXT_STYLE_PRESETS = {
  clean: {
    strokeWidth: 0,
    borderWidth: 0,
    padding: 8,
    borderRadius: 0,
    strokeColor: undefined,
    textShadow: undefined,
    backgroundColor: undefined,
    backgroundGradientTo: undefined,
    borderColor: undefined,
    boxShadow: undefined,
  },
  outline: {
    color: '#FFFFFF',
    strokeColor: '#0F172A',
    strokeWidth: 6,
    textShadow: shadow('#000000', 0.55, 10, 0, 4),
  },
  shadow: {
    strokeWidth: 0,
    textShadow: shadow('#000000', 0.68, 16, 0, 8),
    strokeColor: undefined,
  },
  lift: {
    strokeWidth: 0,
    textShadow: shadow('#000000', 0.82, 28, 0, 4),
    strokeColor: undefined,
  },
  neon: {
    color: '#F8FAFC',
    strokeColor: '#38BDF8',
    strokeWidth: 2,
    textShadow: shadow('#38BDF8', 0.95, 26, 0, 0),
  },
  echo: {
    color: '#FFFFFF',
    strokeColor: '#0F172A',
    strokeWidth: 3,
    textShadow: shadow('#0F172A', 0.88, 0, 6, 6),
  },
  hollow: {
    color: 'transparent',
    strokeColor: '#FFFFFF',
    strokeWidth: 4,
    textShadow: shadow('#000000', 0.45, 12, 0, 4),
  },
  badge: {
    color: '#FFFFFF',
    strokeWidth: 0,
    backgroundColor: '#0F172A',
    borderColor: '#38BDF8',
    borderWidth: 2,
    boxShadow: shadow('#000000', 0.45, 20, 0, 10),
    padding: 16,
    borderRadius: 16,
    strokeColor: undefined,
    textShadow: undefined,
    backgroundGradientTo: undefined,
  },
  'solid-cta': {
    ...button,
    color: '#0F172A',
    backgroundColor: '#38BDF8',
    boxShadow: shadow('#000000', 0.38, 22, 0, 10),
    backgroundGradientTo: undefined,
    borderColor: undefined,
  },
  'gradient-cta': {
    ...button,
    color: '#FFFFFF',
    backgroundColor: '#2563EB',
    backgroundGradientTo: '#7C3AED',
    backgroundGradientAngle: 135,
    boxShadow: shadow('#2563EB', 0.55, 26, 0, 10),
    borderColor: undefined,
  },
  'outline-cta': {
    ...button,
    color: '#FFFFFF',
    backgroundColor: '#0F172A',
    borderColor: '#FFFFFF',
    borderWidth: 3,
    boxShadow: shadow('#000000', 0.35, 18, 0, 8),
    backgroundGradientTo: undefined,
  },
  'glow-cta': {
    ...button,
    fontWeight: 800,
    color: '#0F172A',
    backgroundColor: '#34D399',
    backgroundGradientTo: '#22D3EE',
    backgroundGradientAngle: 120,
    boxShadow: shadow('#22D3EE', 0.72, 32, 0, 6),
    borderColor: undefined,
  },
} satisfies Record<string, Partial<DesignTextLayer>>;

/**
 * The wrapper object tells a preset whose value is `undefined`, such as "none", from a name that
 * doesn't exist. `Object.hasOwn` keeps inherited names such as "constructor" from being found.
 */
const presetOf = <T extends object>(presets: T, name: string) =>
  Object.hasOwn(presets, name) ? { preset: presets[name as keyof T] } : undefined;

/** Text layers take a text style, others a shadow. Presets for the other kind are ignored. */
export function applyDesignStylePreset(layer: DesignLayer, name: string): DesignLayer {
  // A shadow goes into the field `shadow`; the styles of text layers use `textShadow` and
  // `boxShadow` instead.
  if (layer.type !== 'text') {
    const found = presetOf(DESIGN_SHADOW_PRESETS, name);
    return found ? withoutCleared({ ...layer, shadow: found.preset }) : layer;
  }
  const found = presetOf<Record<string, Partial<DesignTextLayer>>>(DESIGN_TEXT_STYLE_PRESETS, name);
  if (!found?.preset) return layer;
  // "clean" makes text in the "hollow" style visible again.
  const color = name === 'clean' && layer.color === 'transparent' ? '#FFFFFF' : layer.color;
  // The order matters. The preset comes last, so its own color wins, and the color chosen above
  // remains only for presets without one, such as "clean" or "shadow". After "badge", "clean"
  // overwrites the background with `undefined`, which removes it, while "outline" doesn't mention
  // the background and keeps it.
  return withoutCleared({ ...layer, color, ...found.preset });
}

/**
 * Removes every field that is `undefined`, including those the layer had before, and returns a new
 * object. Values such as 0 and empty text stay. The copy is shallow, so nested objects are still
 * shared.
 */
const withoutCleared = <T extends DesignLayer>(layer: T) =>
  Object.fromEntries(Object.entries(layer).filter(([, value]) => value !== undefined)) as T;

/** Adds opacity to a hex color. Returns other colors unchanged. */
export function designColorWithOpacity(color: string, opacity: number): string {
  // Surrounding spaces are dropped even if the color isn't converted.
  const name = color.trim();
  // Accepts exactly three or six digits. Hex colors with four or eight, which carry their own
  // opacity, don't match and are returned as they are.
  const digits = /^#(?:([\da-f]{3})|([\da-f]{6}))$/i.exec(name);
  if (!digits) return name;
  // Doubles each digit of the short form: "#0af" becomes "00aaff", which gives the channels 0, 170
  // and 255.
  const hex = digits[2] ?? digits[1]!.replace(/./g, '$&$&');
  const channels = [0, 2, 4].map((at) => Number.parseInt(hex.slice(at, at + 2), 16));
  // An opacity of 1.5 becomes 1, and a negative one becomes 0.
  return `rgba(${channels.join(', ')}, ${Math.min(Math.max(opacity, 0), 1)})`;
}

/**
 * Names other than the three handled here leave the text unchanged.
 */
export function applyDesignTextTransform(text: string, transform: string): string {
  if (transform === 'uppercase') return text.toUpperCase();
  if (transform === 'lowercase') return text.toLowerCase();
  if (transform !== 'capitalize') return text;
  // Changes only letters that start a word and keeps the case of the rest. The Unicode classes
  // matter for accented text: "año 3d" becomes "Año 3d", whereas `\b` would see a boundary after
  // "ñ" and also change the "o".
  return text.replace(/(?<![\p{L}\p{M}\p{N}_])\p{L}/gu, (letter) => letter.toUpperCase());
}
