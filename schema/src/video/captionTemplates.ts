/*
 * Holds the built-in caption styles for videos and looks them up by id. Each template pairs a
 * preset, which videoCaptionTemplatePatch copies into caption settings, with a visual part that
 * stays in the template and has to be read from there. Both parts start from a shared base and
 * list only their differences. Lookups go through a map that is built once on loading, and an id
 * that isn't found leads to the first template. The lists in the limits module are imported as
 * types only, so they restrict the allowed values at compile time without adding a runtime import.
 */
import type {
  VIDEO_CAPTION_ANIMATIONS,
  VIDEO_CAPTION_FONT_FAMILIES,
  VIDEO_CAPTION_POSITIONS,
  VIDEO_CAPTION_SIZES,
  VIDEO_CAPTION_TEMPLATE_IDS,
} from './limits';

/** Caption style of a template. */
export interface VideoCaptionPreset {
  /**
   * The type comes from the list of permitted values, so a font that is removed there makes the
   * templates using it fail to compile. The other indexed types below work in the same way.
   */
  fontFamily: (typeof VIDEO_CAPTION_FONT_FAMILIES)[number];
  size: (typeof VIDEO_CAPTION_SIZES)[number];
  /**
   * The base value is 1, and the templates range from 0.85 to 1.25. It is separate from the named
   * size, so a template can combine "lg" with 1.25.
   */
  fontScale: number;
  animation: (typeof VIDEO_CAPTION_ANIMATIONS)[number];
  /** Number of words that are displayed together. */
  wordsPerGroup: number;
  /**
   * Templates that set this have their preview words written in capitals already. Keep the two in
   * step when adding one.
   */
  uppercase: boolean;
  /**
   * Each template that turns the outline off turns the background on, so its text still stands out
   * from the video.
   */
  outline: boolean;
  /** Displays a box behind the text. */
  background: boolean;
  color: string;
  /**
   * The template for single words, "fast", sets this to the same white as the text, so its current
   * word has no colour of its own.
   */
  highlightColor: string;
  /**
   * Has a value even if the outline is off, because presets are complete. Turning the outline on
   * later therefore needs no further colour. The same applies to the background colour.
   */
  outlineColor: string;
  backgroundColor: string;
  /**
   * The base is "bottom"; templates such as "explosive" and "fast" choose "center" instead.
   */
  position: (typeof VIDEO_CAPTION_POSITIONS)[number];
}

/** Rendering options in addition to the style. */
export interface VideoCaptionVisual {
  /** Highlighting of the current word. */
  wordHighlight:
    | 'text'
    | 'cumulative'
    | 'underline'
    | 'fire-glow'
    | 'glitch'
    | 'pill'
    | 'subtle-pill';
  /**
   * Independent of the outline flag in the preset: "editorial" turns off both, but "retro-gaming"
   * has no outline and still uses "pixel-shadow".
   */
  shadowEffect:
    | 'outline'
    | 'none'
    | 'heavy-outline'
    | 'fire-glow'
    | 'glitch'
    | 'pixel-shadow'
    | 'hard3d'
    | 'soft';
  /**
   * An alternative to hiding the words: no template sets both flags. With neither, the coming
   * words get no special treatment from these options.
   */
  dimFutureWords: boolean;
  hideFutureWords: boolean;
  /**
   * Styles other than "plain" occur only in templates whose preset has a background. A plain box
   * goes with a background as well, as in "editorial".
   */
  boxStyle: 'plain' | 'rounded-pill' | 'arcade-frame' | 'translucent-pill';
  /** Color of words that were already spoken. */
  spokenColor?: string;
  /** Color of the current word. */
  activeTextColor?: string;
  /** Scale factor of the current word. */
  wordScaleBoost: number;
  /**
   * Given in em, so the spacing grows with the font size. Only "hype" sets it, to 0.03.
   */
  letterSpacingEm?: number;
}

/**
 * Joins the copied settings and the rendering options under one id. The names are kept in two
 * languages, from which videoCaptionTemplateName chooses.
 */
export interface VideoCaptionTemplate {
  id: (typeof VIDEO_CAPTION_TEMPLATE_IDS)[number];
  name: string;
  nameEs: string;
  /** Collection that the template belongs to. */
  source: 'base' | 'wemblix' | 'pycaps';
  /** Sample words for the preview. The second one can be empty. */
  previewWords: readonly [string, string];
  /**
   * Readonly matters because "custom" refers to the base objects directly instead of copying them.
   * Writing to its preset would change BASE_PRESET itself.
   */
  preset: Readonly<VideoCaptionPreset>;
  visual: Readonly<VideoCaptionVisual>;
}

/**
 * A change here reaches each template that doesn't override the value: "hype" sets no
 * wordsPerGroup and so displays 2 words. The spread must stay first in a preset, since later keys
 * win; placed last, it would undo the differences.
 */
const BASE_PRESET: VideoCaptionPreset = {
  fontFamily: 'sans',
  size: 'md',
  fontScale: 1,
  animation: 'pop',
  wordsPerGroup: 2,
  uppercase: true,
  outline: true,
  background: false,
  color: '#FFFFFF',
  highlightColor: '#FFD700',
  outlineColor: '#000000',
  backgroundColor: '#000000',
  position: 'bottom',
};
/**
 * A scale of 1 leaves the current word at its normal size, whereas "hype" enlarges it by 12
 * percent with 1.12. The optional colours and the letter spacing are absent here, so they remain
 * undefined unless a template sets them.
 */
const BASE_VISUAL: VideoCaptionVisual = {
  wordHighlight: 'text',
  shadowEffect: 'outline',
  dimFutureWords: false,
  hideFutureWords: false,
  boxStyle: 'plain',
  wordScaleBoost: 1,
};

/** The available templates. The first one is the fallback for unknown ids. */
export const VIDEO_CAPTION_TEMPLATES: readonly [VideoCaptionTemplate, ...VideoCaptionTemplate[]] = [
  {
    id: 'custom',
    name: 'Base',
    nameEs: 'Base',
    source: 'base',
    previewWords: ['TU', 'ESTILO'],
    preset: BASE_PRESET,
    visual: BASE_VISUAL,
  },
  {
    id: 'karaoke',
    name: 'Progressive karaoke',
    nameEs: 'Karaoke progresivo',
    source: 'wemblix',
    previewWords: ['Sigue', 'el ritmo'],
    preset: {
      ...BASE_PRESET,
      animation: 'none',
      wordsPerGroup: 4,
      uppercase: false,
      highlightColor: '#B8FF5A',
      outlineColor: '#171C12',
      backgroundColor: '#182312',
    },
    visual: { ...BASE_VISUAL, wordHighlight: 'cumulative' },
  },
  {
    id: 'underline',
    name: 'Active underline',
    nameEs: 'Subrayado activo',
    source: 'wemblix',
    previewWords: ['MIRA', 'ESTO'],
    preset: {
      ...BASE_PRESET,
      fontScale: 1.05,
      animation: 'none',
      wordsPerGroup: 3,
      highlightColor: '#58F2E0',
      outlineColor: '#071D23',
      backgroundColor: '#071D23',
    },
    visual: { ...BASE_VISUAL, wordHighlight: 'underline' },
  },
  {
    id: 'editorial',
    name: 'Editorial',
    nameEs: 'Editorial',
    source: 'wemblix',
    previewWords: ['Edición', 'especial'],
    preset: {
      ...BASE_PRESET,
      fontFamily: 'serif',
      fontScale: 1.05,
      animation: 'fade',
      wordsPerGroup: 4,
      uppercase: false,
      outline: false,
      background: true,
      color: '#FFF4D5',
      highlightColor: '#FFBB99',
      outlineColor: '#361526',
      backgroundColor: '#381A2B',
    },
    visual: { ...BASE_VISUAL, shadowEffect: 'none' },
  },
  {
    id: 'hype',
    name: 'Hype',
    nameEs: 'Impulso',
    source: 'pycaps',
    previewWords: ['SUBE', 'AHORA'],
    preset: {
      ...BASE_PRESET,
      fontFamily: 'comic',
      size: 'lg',
      fontScale: 1.05,
      animation: 'bounce',
      color: '#E5E7EB',
      highlightColor: '#FFFF00',
    },
    visual: {
      ...BASE_VISUAL,
      shadowEffect: 'heavy-outline',
      spokenColor: '#FFFFFF',
      wordScaleBoost: 1.12,
      letterSpacingEm: 0.03,
    },
  },
  {
    id: 'explosive',
    name: 'Explosive',
    nameEs: 'Explosivo',
    source: 'pycaps',
    previewWords: ['FUEGO', 'REAL'],
    preset: {
      ...BASE_PRESET,
      fontFamily: 'display',
      size: 'lg',
      fontScale: 1.05,
      animation: 'glow',
      color: '#FFDD00',
      highlightColor: '#FF6B00',
      position: 'center',
    },
    visual: {
      ...BASE_VISUAL,
      wordHighlight: 'fire-glow',
      shadowEffect: 'fire-glow',
      dimFutureWords: true,
      activeTextColor: '#FFFFFF',
      wordScaleBoost: 1.12,
    },
  },
  {
    id: 'vibrant',
    name: 'Vibrant',
    nameEs: 'Vibrante',
    source: 'pycaps',
    previewWords: ['RITMO', 'VIRAL'],
    preset: {
      ...BASE_PRESET,
      fontFamily: 'display',
      size: 'lg',
      animation: 'bounce',
      wordsPerGroup: 3,
      highlightColor: '#00FFFF',
    },
    visual: {
      ...BASE_VISUAL,
      wordHighlight: 'glitch',
      shadowEffect: 'glitch',
      dimFutureWords: true,
      wordScaleBoost: 1.08,
    },
  },
  {
    id: 'word-focus',
    name: 'Word Focus',
    nameEs: 'Palabra clave',
    source: 'pycaps',
    previewWords: ['PALABRA', 'CLAVE'],
    preset: {
      ...BASE_PRESET,
      fontFamily: 'display',
      fontScale: 1.05,
      wordsPerGroup: 3,
      highlightColor: '#F76F00',
      position: 'center',
    },
    visual: {
      ...BASE_VISUAL,
      wordHighlight: 'pill',
      activeTextColor: '#FFFFFF',
      wordScaleBoost: 1.04,
    },
  },
  {
    id: 'line-focus',
    name: 'Line Focus',
    nameEs: 'Línea destacada',
    source: 'pycaps',
    previewWords: ['ENFOQUE', 'TOTAL'],
    preset: {
      ...BASE_PRESET,
      fontFamily: 'display',
      wordsPerGroup: 3,
      background: true,
      highlightColor: '#FFE600',
      backgroundColor: '#2563EB',
      position: 'center',
    },
    visual: { ...BASE_VISUAL, boxStyle: 'rounded-pill', wordScaleBoost: 1.06 },
  },
  {
    id: 'retro-gaming',
    name: 'Retro 8-Bit',
    nameEs: 'Retro 8 bits',
    source: 'pycaps',
    previewWords: ['NIVEL', 'UP!'],
    preset: {
      ...BASE_PRESET,
      fontFamily: 'pixel',
      size: 'sm',
      fontScale: 0.85,
      animation: 'typewriter',
      wordsPerGroup: 3,
      outline: false,
      background: true,
      highlightColor: '#FFFF66',
      outlineColor: '#FFFFFF',
      backgroundColor: '#141450',
    },
    visual: {
      ...BASE_VISUAL,
      shadowEffect: 'pixel-shadow',
      hideFutureWords: true,
      boxStyle: 'arcade-frame',
    },
  },
  {
    id: 'neo-minimal',
    name: 'Neo Minimal',
    nameEs: 'Código',
    source: 'pycaps',
    previewWords: ['código', 'limpio'],
    preset: {
      ...BASE_PRESET,
      fontFamily: 'mono',
      size: 'sm',
      fontScale: 0.95,
      animation: 'fade',
      wordsPerGroup: 4,
      uppercase: false,
      outline: false,
      background: true,
      color: '#D4D4D4',
      highlightColor: '#569CD6',
      backgroundColor: '#1E1E1E',
    },
    visual: {
      ...BASE_VISUAL,
      wordHighlight: 'subtle-pill',
      shadowEffect: 'none',
      dimFutureWords: true,
      boxStyle: 'rounded-pill',
    },
  },
  {
    id: 'fast',
    name: 'Fast',
    nameEs: 'Impacto',
    source: 'pycaps',
    previewWords: ['IMPACTO', ''],
    preset: {
      ...BASE_PRESET,
      fontFamily: 'display',
      size: 'lg',
      fontScale: 1.25,
      animation: 'bounce',
      wordsPerGroup: 1,
      highlightColor: '#FFFFFF',
      position: 'center',
    },
    visual: { ...BASE_VISUAL, shadowEffect: 'hard3d', wordScaleBoost: 1.1 },
  },
  {
    id: 'minimalist',
    name: 'Minimalist',
    nameEs: 'Minimalista',
    source: 'pycaps',
    previewWords: ['cine', 'suave'],
    preset: {
      ...BASE_PRESET,
      size: 'sm',
      animation: 'fade',
      wordsPerGroup: 4,
      uppercase: false,
      outline: false,
      background: true,
      highlightColor: '#FFFFFF',
      backgroundColor: '#0F0F12',
    },
    visual: {
      ...BASE_VISUAL,
      shadowEffect: 'none',
      dimFutureWords: true,
      boxStyle: 'translucent-pill',
    },
  },
  {
    id: 'classic',
    name: 'Classic',
    nameEs: 'Clásico',
    source: 'pycaps',
    previewWords: ['Estilo', 'clásico'],
    preset: {
      ...BASE_PRESET,
      fontScale: 0.95,
      animation: 'none',
      wordsPerGroup: 4,
      uppercase: false,
    },
    visual: { ...BASE_VISUAL, shadowEffect: 'soft' },
  },
  {
    id: 'default',
    name: 'Creator',
    nameEs: 'Creador',
    source: 'pycaps',
    previewWords: ['Sube', 'hoy'],
    preset: {
      ...BASE_PRESET,
      fontFamily: 'display',
      fontScale: 1.05,
      animation: 'slide-up',
      wordsPerGroup: 3,
      uppercase: false,
      highlightColor: '#38BDF8',
    },
    visual: { ...BASE_VISUAL, shadowEffect: 'heavy-outline', wordScaleBoost: 1.05 },
  },
];

/**
 * Each palette has the same four colour keys as a preset, so it can be spread over one to recolour
 * it without touching the fonts or the animation. The "gold" palette equals the colours of
 * BASE_PRESET. The const assertion keeps the palette names and colours as literal types.
 */
export const VIDEO_CAPTION_PALETTES = {
  gold: {
    color: '#FFFFFF',
    highlightColor: '#FFD700',
    outlineColor: '#000000',
    backgroundColor: '#000000',
  },
  ocean: {
    color: '#F0F9FF',
    highlightColor: '#52CAFF',
    outlineColor: '#08243B',
    backgroundColor: '#102D46',
  },
  mint: {
    color: '#EFFFF8',
    highlightColor: '#6FE5AA',
    outlineColor: '#092C23',
    backgroundColor: '#13392F',
  },
  coral: {
    color: '#FFF3ED',
    highlightColor: '#FFA28A',
    outlineColor: '#321521',
    backgroundColor: '#422534',
  },
} as const;

/**
 * The key type is a plain string and not the union of ids, so that any stored or typed id can be
 * looked up. If two templates had the same id, the later one would replace the earlier one here.
 */
const templatesById = new Map<string, VideoCaptionTemplate>(
  VIDEO_CAPTION_TEMPLATES.map((template) => [template.id, template]),
);

/**
 * A missing id and an unknown one are treated alike: the lookup finds nothing, and "custom" is
 * returned as the first entry. The result is therefore never undefined, but moving another
 * template to the front would change the fallback.
 */
export const getVideoCaptionTemplate = (id?: string): VideoCaptionTemplate =>
  templatesById.get(id ?? '') ?? VIDEO_CAPTION_TEMPLATES[0];

/** Caption settings that apply a template. */
export function videoCaptionTemplatePatch(id?: string) {
  // Resolves the id first, so the patch contains the id of the template that was really applied.
  // An unknown id yields "custom" and not the text that was passed in.
  const template = getVideoCaptionTemplate(id);
  // The preset is copied, so callers can change the patch without altering the shared template.
  // The visual options aren't included; they have to be fetched through the id.
  return { template: template.id, ...template.preset };
}

/**
 * Matches "es" alone or followed by a hyphen, in any case: "es-MX" and "ES" give the Spanish name,
 * but "est" doesn't. Without a locale the English name is returned.
 */
export const videoCaptionTemplateName = (
  { name, nameEs }: Pick<VideoCaptionTemplate, 'name' | 'nameEs'>,
  locale = '',
): string => (/^es(?:-|$)/i.test(locale) ? nameEs : name);
