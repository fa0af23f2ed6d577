import * as v from 'valibot';

import { numberFrom, text, trimmedText, wholeNumber } from '../shared/fields';
import {
  VIDEO_TIMELINE_LIMITS as LIMITS,
  VIDEO_LOOKS,
  VIDEO_SCENE_FITS,
  VIDEO_TRANSITION_KINDS,
} from './limits';

const within = ({ min, max }: { readonly min: number; readonly max: number }) =>
  v.optional(numberFrom(min, max));

const ClipId = text(1, LIMITS.string);
const time = numberFrom(0, LIMITS.duration);
const positive = (max: number) => v.pipe(numberFrom(0, max), v.gtValue(0));
const remove = v.optional(v.literal(true));

const isGiven = (value: unknown) => value !== undefined;
const givesAny = (...records: (object | undefined)[]) =>
  records.some((record) => record && Object.values(record).some(isGiven));

const changesSomething = ({
  cuts,
  captionStyle,
  ...others
}: {
  cuts?: object;
  captionStyle?: object;
}) => givesAny(others, cuts, captionStyle);

/** An update of video settings. */
export const VideoSettingsSchema = v.pipe(
  v.strictObject({
    title: v.optional(trimmedText(1, LIMITS.string)),
    cuts: v.optional(
      v.strictObject({
        sensitivity: within(LIMITS.sensitivity),
        minSilence: within(LIMITS.minSilence),
        pad: within(LIMITS.pad),
        zoom: within(LIMITS.zoom),
      }),
    ),
    look: v.optional(v.picklist(VIDEO_LOOKS)),
    captionStyle: v.optional(
      v.strictObject({
        wordsPerGroup: v.optional(wholeNumber(LIMITS.wordsPerGroup.min, LIMITS.wordsPerGroup.max)),
        uppercase: v.optional(v.boolean()),
      }),
    ),
    voiceGainDb: within(LIMITS.gainDb),
    musicGainDb: within(LIMITS.gainDb),
    targetLufs: within(LIMITS.lufs),
  }),
  v.check(changesSomething, 'Change at least one setting'),
);
export type VideoSettings = v.InferInput<typeof VideoSettingsSchema>;

const SceneFraming = v.pipe(
  v.strictObject({
    lane: v.literal('scenes'),
    /** Absent for all main scenes with an image. */
    id: v.optional(ClipId),
    zoom: within(LIMITS.zoom),
    fit: v.optional(v.picklist(VIDEO_SCENE_FITS)),
    remove,
  }),
  v.check(({ id, zoom, fit, remove }) =>
    remove ? isGiven(id) && !givesAny({ zoom, fit }) : givesAny({ zoom, fit }),
  ),
);

const MAX_TRANSITION_SECONDS = 10;

const SceneJoin = v.pipe(
  v.strictObject({
    lane: v.literal('transitions'),
    /** Id of the transition or of the scene after it. Absent for all transitions. */
    id: v.optional(ClipId),
    incomingSceneId: v.optional(ClipId),
    kind: v.optional(v.picklist(VIDEO_TRANSITION_KINDS)),
    duration: v.optional(positive(MAX_TRANSITION_SECONDS)),
    remove,
  }),
  v.check(({ id, incomingSceneId }) => !isGiven(id) || !isGiven(incomingSceneId)),
  v.check(({ id, kind, duration, remove }) =>
    remove ? isGiven(id) && !givesAny({ kind, duration }) : isGiven(kind),
  ),
);

/** Changes the framing of scenes, or the transitions between them. */
export const VideoPictureEditSchema = v.variant('lane', [SceneFraming, SceneJoin]);
export type VideoPictureEdit = v.InferInput<typeof VideoPictureEditSchema>;

/** Edits a scene. If `linked` is true, later parts of the video are shifted accordingly. */
export const VideoSceneEditSchema = v.variant('action', [
  v.strictObject({ action: v.literal('delete'), linked: v.boolean() }),
  v.strictObject({ action: v.literal('keep') }),
  v.pipe(
    v.strictObject({
      action: v.picklist(['deleteRetake', 'keepRetake']),
      /** The selected range, relative to the start of the scene. */
      start: time,
      end: positive(LIMITS.duration),
    }),
    v.check(({ start, end }) => end > start),
  ),
  v.strictObject({
    action: v.literal('trim'),
    edge: v.picklist(['start', 'end']),
    /** In seconds. Positive values move the scene to a later time. */
    delta: v.pipe(numberFrom(-LIMITS.duration, LIMITS.duration), v.notValue(0)),
    linked: v.boolean(),
  }),
]);
export type VideoSceneEdit = v.InferInput<typeof VideoSceneEditSchema>;

const sceneLane = v.picklist(['scenes', 'sceneLayers']);
const beside = { targetId: ClipId, side: v.picklist(['before', 'after']) };

/** Moves a clip to another time or layer, or next to another clip. */
export const VideoClipMoveSchema = v.union([
  v.strictObject({
    lane: v.picklist(['voice', 'captions', 'music', 'soundEffects', 'transitions']),
    clipId: ClipId,
    start: time,
  }),
  v.strictObject({
    lane: v.literal('supportClips'),
    clipId: ClipId,
    start: time,
    /** 0 is the support lane. Absent to keep the current layer. */
    layer: v.optional(wholeNumber(0, LIMITS.sceneLayers)),
  }),
  v.strictObject({
    lane: v.literal('supportClips'),
    clipId: ClipId,
    mode: v.literal('insert'),
    ...beside,
  }),
  v.strictObject({
    lane: sceneLane,
    clipId: ClipId,
    mode: v.literal('layer'),
    start: time,
    /** Whether the speech of the scene is moved as well. */
    linked: v.boolean(),
    layer: v.optional(wholeNumber(1, LIMITS.sceneLayers)),
  }),
  v.strictObject({
    lane: sceneLane,
    clipId: ClipId,
    mode: v.literal('place'),
    start: time,
    linked: v.boolean(),
  }),
  v.strictObject({
    lane: sceneLane,
    clipId: ClipId,
    mode: v.literal('insert'),
    ...beside,
    linked: v.boolean(),
  }),
]);
export type VideoClipMove = v.InferInput<typeof VideoClipMoveSchema>;
