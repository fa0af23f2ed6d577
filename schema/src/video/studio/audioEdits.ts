/*
 * Defines valibot schemas for edits of a video's audio, for music search results and for sound
 * directions, plus a few built-in music tracks. An edit is one of several shapes told apart by
 * `action`, and valibot checks only the shape that the action selects. Those shapes are strict, so
 * a key that belongs to another action makes the edit invalid instead of being dropped. The
 * exported types are the input side of the schemas, which is what a caller writes before parsing.
 */
import * as v from 'valibot';
import { listOf, number, numberFrom, text, trimmedText, wholeNumber } from '../../shared/fields';
import { WebAddress } from '../../shared/webAddress';
import {
  VIDEO_TIMELINE_LIMITS as LIMITS,
  VIDEO_MUSIC_PRESETS,
  VIDEO_SOUND_EFFECT_PRESETS,
} from '../limits';
import { above0 } from './orders';

/** Maximum size of an added audio file, in bytes. */
export const VIDEO_AUDIO_MAX_BYTES = 32 * 1024 * 1024;

/**
 * The slug determines both the id and the path of the audio, so renaming it changes both:
 * 'vida-de-lujo' gives 'default:vida-de-lujo' and '/audio/music/vida-de-lujo.mp3'. The const type
 * parameter keeps the slug literal in the type of the id.
 */
const defaultTrack = <const S extends string>(
  slug: S,
  title: string,
  fileName: string,
  durationSeconds: number,
) => ({
  id: `default:${slug}` as const,
  slug,
  title,
  fileName,
  audioPath: `/audio/music/${slug}.mp3`,
  durationSeconds,
});

/** Suggested music that requires no search. */
export const DEFAULT_SAAS_MUSIC_TRACKS = [
  defaultTrack(
    'salon-de-jazz-nocturno',
    'Salón de jazz nocturno',
    'Salon de jazz nocturno.mp3',
    179,
  ),
  defaultTrack('vida-de-lujo', 'Vida de lujo', 'Vida de lujo.mp3', 143),
  defaultTrack('vino-y-obras-de-arte', 'Vino y obras de arte', 'Vino y obras de arte.mp3', 98),
] as const;
export const DEFAULT_SAAS_MUSIC_IDS = DEFAULT_SAAS_MUSIC_TRACKS.map(({ id }) => id);

/**
 * Lanes that accept added files, retiming and clearing. The voice can't be emptied with
 * `clearLane`, although `remove` can take out a single voice clip.
 */
const AudioLane = v.picklist(['music', 'soundEffects']);
const ClipLane = v.picklist(['voice', 'music', 'soundEffects']);
const ClipId = text(1, 160);
const DisplayName = trimmedText(1, 160);
const time = numberFrom(0, LIMITS.duration);

/**
 * Edits the audio of a video. Without a clip, changes of volume or ducking apply to the whole lane.
 */
export const VideoAudioEditSchema = v.variant('action', [
  v.strictObject({ action: v.literal('autoEffects'), locale: v.picklist(['es', 'en']) }),
  v.strictObject({ action: v.literal('enhanceVoice'), enabled: v.boolean() }),
  v.strictObject({
    action: v.literal('addEffect'),
    preset: v.picklist(VIDEO_SOUND_EFFECT_PRESETS),
    name: DisplayName,
    start: time,
  }),
  v.strictObject({
    action: v.literal('addMusic'),
    preset: v.picklist(VIDEO_MUSIC_PRESETS),
    name: DisplayName,
  }),
  v.strictObject({
    action: v.literal('addFile'),
    lane: AudioLane,
    artifactId: ClipId,
    start: time,
    duration: above0,
  }),
  v.strictObject({ action: v.literal('remove'), lane: ClipLane, id: ClipId }),
  v.strictObject({ action: v.literal('clearLane'), lane: AudioLane }),
  v.strictObject({
    action: v.literal('setVolume'),
    lane: ClipLane,
    clipId: v.optional(ClipId),
    gainDb: numberFrom(LIMITS.gainDb.min, LIMITS.gainDb.max),
  }),
  v.strictObject({
    action: v.literal('setLoudness'),
    targetLufs: numberFrom(LIMITS.lufs.min, LIMITS.lufs.max),
  }),
  v.strictObject({
    action: v.literal('setDucking'),
    clipId: v.optional(ClipId),
    enabled: v.boolean(),
  }),
  v.strictObject({
    action: v.literal('setTiming'),
    lane: AudioLane,
    clipId: ClipId,
    start: time,
    end: time,
  }),
]);
export type VideoAudioEdit = v.InferInput<typeof VideoAudioEditSchema>;

/**
 * Uses plain objects, so unknown keys are dropped here rather than refused. A single track with
 * another license fails the whole result.
 */
export const VideoMusicSearchResultSchema = v.object({
  tracks: listOf(
    v.object({
      id: v.string(),
      title: v.string(),
      creator: v.string(),
      /** Page of the track in its catalog. */
      sourceUrl: WebAddress,
      license: v.literal('CC0'),
      durationSeconds: v.optional(number),
    }),
    0,
    10,
  ),
});
export type VideoMusicSearchResult = v.InferInput<typeof VideoMusicSearchResultSchema>;

/** Assigns effects to numbered positions. */
export const VideoSoundDirections = listOf(
  v.strictObject({
    slot: wholeNumber(0, 63),
    preset: v.picklist(VIDEO_SOUND_EFFECT_PRESETS),
    name: trimmedText(1, 60),
  }),
  0,
  24,
);
/**
 * Shares its name with the schema, so one import provides both the value and the type.
 */
export type VideoSoundDirections = v.InferInput<typeof VideoSoundDirections>;
