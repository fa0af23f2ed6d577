export const VIDEO_TIMELINE_VERSION = 1;

/**
 * Limits of a timeline document. Sizes are in pixels, times in seconds, text lengths in characters.
 */
export const VIDEO_TIMELINE_LIMITS = {
  /** Size of the document as JSON. */
  bytes: 512 * 1024,
  duration: 600,
  scenes: 200,
  /** Number of scenes on layers, and the highest layer. */
  sceneLayers: 200,
  transitions: 200,
  voice: 400,
  supportClips: 400,
  captions: 2000,
  music: 20,
  soundEffects: 200,
  steps: 30,
  /** Length of ids, names, notes and file names. */
  string: 200,
  /** Length of a voice block or caption. */
  text: 500,
  thumb: 12 * 1024,
  peaks: 240,
  /** Number of words per caption, and in total. */
  captionWords: 250,
  words: 5000,
  size: { min: 16, max: 8192 },
  fps: { min: 1, max: 120 },
  gainDb: { min: -100, max: 24 },
  lufs: { min: -70, max: -5 },
  sensitivity: { min: 0, max: 1 },
  minSilence: { min: 0.05, max: 10 },
  pad: { min: 0, max: 1 },
  zoom: { min: 1, max: 1.5 },
  wordsPerGroup: { min: 1, max: 5 },
  language: 35,
} as const;

/** Times within this tolerance, in seconds, are considered equal. */
export const VIDEO_TIMELINE_TIME_TOLERANCE = 0.0005;

export const VIDEO_TIMELINE_DEFAULT_LUFS = -14;
export const VIDEO_CUTS_DEFAULT_ZOOM = 1.12;

/** Maximum size of an added image or clip, in bytes. */
export const VIDEO_CREATIVE_MEDIA_MAX_BYTES = 32 * 1024 * 1024;

export const VIDEO_TRANSITION_KINDS = ['cut', 'crossfade', 'slide'] as const;
export const VIDEO_SCENE_FITS = ['cover', 'contain'] as const;
export const VIDEO_STEP_STATES = ['done', 'working', 'pending'] as const;
export const VIDEO_CAPTION_POSITIONS = ['bottom', 'center', 'top'] as const;
export const VIDEO_CAPTION_SIZES = ['sm', 'md', 'lg'] as const;
export const VIDEO_VOICE_CLEAN_LEVELS = ['off', 'light', 'strong', 'ai'] as const;
export const VIDEO_VOICE_STUDIO_MODES = ['enhance', 'change', 'dub', 'revoice'] as const;
export const VIDEO_REVIEW_KINDS = ['retake'] as const;
export const VIDEO_LOOKS = ['none', 'warm', 'cool', 'contrast', 'vivid', 'mono'] as const;
export const VIDEO_SOUND_EFFECT_PRESETS = [
  'door-slam',
  'whoosh',
  'pop',
  'impact',
  'click',
  'camera-shutter',
  'page-turn',
  'riser',
  'bass-drop',
  'whip',
  'chime',
  'glitch',
  'snap',
] as const;
export const VIDEO_MUSIC_PRESETS = ['soft-pulse', 'warm-keys', 'upbeat'] as const;
export const VIDEO_CREATIVE_MEDIA_TYPES = [
  'video/mp4',
  'image/jpeg',
  'image/png',
  'image/webp',
] as const;
export const VIDEO_SUPPORT_CLIP_KINDS = ['cutaway', 'restyle'] as const;

export const VIDEO_CAPTION_TEMPLATE_IDS = [
  'custom',
  'karaoke',
  'underline',
  'editorial',
  'hype',
  'explosive',
  'vibrant',
  'word-focus',
  'line-focus',
  'retro-gaming',
  'neo-minimal',
  'fast',
  'minimalist',
  'classic',
  'default',
] as const;
export const VIDEO_CAPTION_FONT_FAMILIES = [
  'sans',
  'serif',
  'mono',
  'display',
  'comic',
  'pixel',
] as const;
export const VIDEO_CAPTION_ANIMATIONS = [
  'none',
  'fade',
  'pop',
  'bounce',
  'slide-up',
  'glow',
  'typewriter',
] as const;

/** Used for properties that neither the style nor a template contains. */
export const VIDEO_CAPTION_STYLE_DEFAULTS = {
  outline: true,
  outlineColor: '#000000',
  backgroundColor: '#000000',
  color: '#FFFFFF',
  highlightColor: '#FFD700',
  position: 'bottom',
  size: 'md',
  wordsPerGroup: 2,
  uppercaseUpTo: 3,
} as const;

/** Duration of the built-in music, in seconds. */
export const VIDEO_MUSIC_SECONDS: Readonly<Record<(typeof VIDEO_MUSIC_PRESETS)[number], number>> = {
  'soft-pulse': 8,
  'warm-keys': 8,
  upbeat: 8,
};
export const VIDEO_EFFECT_SECONDS: Readonly<
  Record<(typeof VIDEO_SOUND_EFFECT_PRESETS)[number], number>
> = {
  'door-slam': 0.72,
  whoosh: 0.55,
  pop: 0.24,
  impact: 0.8,
  click: 0.13,
  'camera-shutter': 0.32,
  'page-turn': 0.48,
  riser: 1.2,
  'bass-drop': 0.95,
  whip: 0.27,
  chime: 0.85,
  glitch: 0.36,
  snap: 0.18,
};
