export const VIDEO_TIMELINE_VERSION = 1;

/** What a timeline document holds at most. Sizes in pixels, times in seconds, texts in characters. */
export const VIDEO_TIMELINE_LIMITS = {
  /** Of the document as JSON text. */
  bytes: 512 * 1024,
  duration: 600,
  scenes: 200,
  /** Scenes on layers, and the highest layer. */
  sceneLayers: 200,
  transitions: 200,
  voice: 400,
  supportClips: 400,
  captions: 2000,
  music: 20,
  soundEffects: 200,
  steps: 30,
  /** Ids, names, notes, file names. */
  string: 200,
  /** What is said in a voice block or caption. */
  text: 500,
  thumb: 12 * 1024,
  peaks: 240,
  /** Words of one caption, and of all together. */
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

/** Two times that differ by no more are the same time: half a millisecond, in seconds. */
export const VIDEO_TIMELINE_TIME_TOLERANCE = 0.0005;

export const VIDEO_TIMELINE_DEFAULT_LUFS = -14;
export const VIDEO_CUTS_DEFAULT_ZOOM = 1.12;

/** The largest picture or clip that a video takes in, in bytes. */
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

/** How a caption looks where neither its style nor a template says otherwise. */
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

/** How long the built-in sounds play, in seconds. */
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
