import * as v from 'valibot';

import { rules } from '../shared/fields';
import {
  VIDEO_TIMELINE_LIMITS as LIMITS,
  VIDEO_TIMELINE_TIME_TOLERANCE as TOLERANCE,
  VIDEO_CAPTION_ANIMATIONS,
  VIDEO_CAPTION_FONT_FAMILIES,
  VIDEO_CAPTION_POSITIONS,
  VIDEO_CAPTION_SIZES,
  VIDEO_CAPTION_TEMPLATE_IDS,
  VIDEO_MUSIC_PRESETS,
  VIDEO_SOUND_EFFECT_PRESETS,
  VIDEO_STEP_STATES,
  VIDEO_VOICE_CLEAN_LEVELS,
  VIDEO_VOICE_STUDIO_MODES,
} from './limits';
import {
  anyNumber,
  anyText,
  catalogueChoice,
  choiceOf,
  endAfterStart,
  fileId,
  filledText,
  flag,
  list,
  mustBe,
  notNegative,
  numberIn,
  record,
  show,
  strictNumber,
  timeText,
} from './refusals';

const shortText = filledText(LIMITS.string);
const spokenText = anyText(LIMITS.text);
const languageTag = filledText(LIMITS.language);
const gain = numberIn(LIMITS.gainDb);
const fraction = { min: 0, max: 1 };
const AudioArtifactId = fileId(160);

const isPeak = (value: unknown) => typeof value === 'number' && value >= 0 && value <= 1;
const MAX_NAMED_PEAKS = 3;

/** Volume of a clip from 0 to 1, sampled at equal intervals. */
const Peaks = v.pipe(
  v.custom<number[]>(Array.isArray, mustBe('a list of numbers from 0 to 1')),
  rules((peaks, refuse) => {
    if (peaks.length > LIMITS.peaks)
      refuse(`must have at most ${LIMITS.peaks} numbers, got ${peaks.length}`);
    const wrong = [...peaks.keys()].filter((index) => !isPeak(peaks[index]));
    for (const index of wrong.slice(0, MAX_NAMED_PEAKS))
      refuse(`must be a number from 0 to 1, got ${show(peaks[index])}`, index);
    const others = wrong.length - MAX_NAMED_PEAKS;
    if (others > 0) refuse(`${others} more values are not numbers from 0 to 1`);
  }),
);

/** A recording of speech. */
export const VideoVoiceBlockSchema = v.pipe(
  record({
    id: shortText,
    /** Id of the scene that it belongs to. */
    sceneId: v.optional(shortText),
    start: notNegative,
    end: anyNumber,
    /** Transcript. */
    text: spokenText,
    gainDb: v.optional(gain),
    file: v.optional(shortText),
    /** Start time within the file. */
    in: v.optional(notNegative),
    peaks: v.optional(Peaks),
  }),
  endAfterStart(),
);
export type VideoVoiceBlock = v.InferInput<typeof VideoVoiceBlockSchema>;

/** Times are relative to the start of the video. */
export const VideoCaptionWordSchema = v.pipe(
  record({ start: anyNumber, end: anyNumber, text: shortText }),
  endAfterStart(),
);
export type VideoCaptionWord = v.InferInput<typeof VideoCaptionWordSchema>;

const Colour = v.pipe(v.string(), v.regex(/^#[\da-f]{6}$/i, 'must be a #RRGGBB color'));

export const VideoCaptionStyleSchema = record({
  /** The template that the style is based on. */
  template: v.optional(catalogueChoice(VIDEO_CAPTION_TEMPLATE_IDS)),
  visible: v.optional(flag),
  /** Center of the text, as fractions of the frame. */
  x: v.optional(numberIn(fraction)),
  y: v.optional(numberIn(fraction)),
  fontScale: v.optional(numberIn({ min: 0.4, max: 3 })),
  fontFamily: v.optional(catalogueChoice(VIDEO_CAPTION_FONT_FAMILIES)),
  /** Displays a box behind the text. */
  background: v.optional(flag),
  backgroundColor: v.optional(Colour),
  outlineColor: v.optional(Colour),
  animation: v.optional(catalogueChoice(VIDEO_CAPTION_ANIMATIONS)),
  outline: v.optional(flag),
  color: v.optional(Colour),
  highlightColor: v.optional(Colour),
  /** Used if `y` is absent. */
  position: v.optional(choiceOf(VIDEO_CAPTION_POSITIONS)),
  size: v.optional(choiceOf(VIDEO_CAPTION_SIZES)),
  /** Number of words that are displayed together. */
  wordsPerGroup: v.optional(
    strictNumber(LIMITS.wordsPerGroup, 'an integer from 1 to 5', Number.isInteger),
  ),
  uppercase: v.optional(flag),
});
export type VideoCaptionStyle = v.InferInput<typeof VideoCaptionStyleSchema>;

export const VideoCaptionSchema = v.pipe(
  record({
    id: shortText,
    sceneId: v.optional(shortText),
    start: notNegative,
    end: anyNumber,
    text: spokenText,
    /** Overrides the caption style of the video. */
    style: v.optional(VideoCaptionStyleSchema),
    words: v.optional(list(VideoCaptionWordSchema)),
  }),
  endAfterStart(),
  rules(({ start, end, words = [] }, refuse) => {
    let previousEnd = Number.NEGATIVE_INFINITY;
    words.forEach((word, index) => {
      const refuseStart = (reason: string) =>
        refuse(`${reason}, got ${show(word.start)}`, 'words', index, 'start');
      if (word.start < start - TOLERANCE)
        refuseStart(`must be at least the caption's start (${timeText(start)})`);
      if (word.end > end + TOLERANCE)
        refuse(
          `must be at most the caption's end (${timeText(end)}), got ${show(word.end)}`,
          'words',
          index,
          'end',
        );
      if (word.start < previousEnd - TOLERANCE)
        refuseStart(`must not start before the previous word ends (${timeText(previousEnd)})`);
      previousEnd = word.end;
    });
  }),
);
export type VideoCaption = v.InferInput<typeof VideoCaptionSchema>;

/** Path of imported audio within the files of a video. */
export const videoAudioFile = (artifactId: string): string => `audio/imported/${artifactId}.audio`;

const checkAudioFile = <T extends { artifactId?: string; file?: string }>() =>
  rules<T>(({ artifactId, file }, refuse) => {
    if (artifactId !== undefined && file !== videoAudioFile(artifactId))
      refuse('must match the audio artifact', 'file');
  });

const PRESET_OR_FILE = 'choose a preset or an audio file';

export const VideoMusicClipSchema = v.pipe(
  record({
    id: shortText,
    name: shortText,
    start: notNegative,
    end: anyNumber,
    file: v.optional(shortText),
    preset: v.optional(v.picklist(VIDEO_MUSIC_PRESETS)),
    /** The artifact that the file was imported from. */
    artifactId: v.optional(AudioArtifactId),
    in: v.optional(notNegative),
    gainDb: v.optional(gain),
    /** Lowers the volume during speech. */
    duck: v.optional(flag),
    peaks: v.optional(Peaks),
  }),
  endAfterStart(),
  checkAudioFile(),
  rules(({ preset, file }, refuse) => {
    if (preset !== undefined && file !== undefined) refuse(PRESET_OR_FILE, 'preset');
  }),
);
export type VideoMusicClip = v.InferInput<typeof VideoMusicClipSchema>;

export const VideoSoundEffectSchema = v.pipe(
  record(
    {
      id: shortText,
      name: shortText,
      start: notNegative,
      end: anyNumber,
      in: v.optional(notNegative),
      preset: v.optional(v.picklist(VIDEO_SOUND_EFFECT_PRESETS)),
      peaks: v.optional(Peaks),
      artifactId: v.optional(AudioArtifactId),
      file: v.optional(shortText),
      gainDb: v.optional(gain),
    },
    'Expected an object',
  ),
  endAfterStart(),
  checkAudioFile(),
  rules(({ preset, file }, refuse) => {
    if ((preset === undefined) === (file === undefined)) refuse(PRESET_OR_FILE, 'preset');
  }),
);
export type VideoSoundEffect = v.InferInput<typeof VideoSoundEffectSchema>;

export const VideoMixSchema = record({
  /** Target loudness. */
  targetLufs: v.optional(numberIn(LIMITS.lufs)),
  /** Whether the gain was set manually. */
  manualGain: v.optional(v.boolean()),
  voiceGainDb: v.optional(gain),
});
export type VideoMix = v.InferInput<typeof VideoMixSchema>;

/** Silences that were removed from a recording. Times are in seconds. */
export const VideoCutsSchema = record({
  source: shortText,
  sensitivity: v.optional(numberIn(LIMITS.sensitivity)),
  minSilence: v.optional(numberIn(LIMITS.minSilence)),
  /** Duration that is kept before and after each cut. */
  pad: v.optional(numberIn(LIMITS.pad)),
  zoom: v.optional(numberIn(LIMITS.zoom)),
});
export type VideoCuts = v.InferInput<typeof VideoCutsSchema>;

export const VideoTranscriptSchema = record({
  /** The transcribed recording. */
  source: shortText,
  language: v.optional(languageTag),
  file: v.optional(shortText),
});
export type VideoTranscript = v.InferInput<typeof VideoTranscriptSchema>;

const StudioSpanTime = numberIn({ min: 0, max: LIMITS.duration });

/** Time ranges of the video, each with start and end. */
const StudioSpans = v.pipe(
  v.array(v.strictTuple([StudioSpanTime, StudioSpanTime])),
  v.minLength(1),
  rules((spans, refuse) => {
    const ordered = spans.every(
      ([start, end], index) => start < end && start >= (spans[index - 1]?.[1] ?? start),
    );
    if (!ordered) refuse('Studio voice ranges must be ordered and non-overlapping');
  }),
);

/** Noise reduction of the voice, or its replacement by an AI-generated one. */
export const VideoVoiceCleanSchema = record({
  level: choiceOf(VIDEO_VOICE_CLEAN_LEVELS),
  /** Original, cleaned and AI-generated voice. */
  source: v.optional(shortText),
  file: v.optional(shortText),
  aiFile: v.optional(shortText),
  /** Revisions of the previews with the AI-generated and the original voice. */
  aiPreviewRevision: v.optional(shortText),
  originalPreviewRevision: v.optional(shortText),
  /** The result of the studio, and its settings. */
  studioArtifactId: v.optional(AudioArtifactId),
  studioMode: v.optional(choiceOf(VIDEO_VOICE_STUDIO_MODES)),
  studioVoiceId: v.optional(shortText),
  studioVoiceLabel: v.optional(shortText),
  studioTargetLanguage: v.optional(languageTag),
  studioPreviewArtifactId: v.optional(AudioArtifactId),
  studioSpans: v.optional(StudioSpans),
});
export type VideoVoiceClean = v.InferInput<typeof VideoVoiceCleanSchema>;

/** A completed or pending step of the work on a video. */
export const VideoStepSchema = record({
  id: shortText,
  label: shortText,
  state: choiceOf(VIDEO_STEP_STATES),
  note: v.optional(anyText(LIMITS.string)),
});
export type VideoStep = v.InferInput<typeof VideoStepSchema>;

/** The selected time of the video. */
export const VideoFocusSchema = record({ at: notNegative }, mustBe('an object like {"at": 9.0}'));
export type VideoFocus = v.InferInput<typeof VideoFocusSchema>;
