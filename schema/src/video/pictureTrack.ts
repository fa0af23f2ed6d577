import * as v from 'valibot';

import { rules, trimmedText, wholeNumber } from '../shared/fields';
import { isOneOf } from '../shared/lists';
import {
  VIDEO_TIMELINE_LIMITS as LIMITS,
  VIDEO_TIMELINE_TIME_TOLERANCE as TOLERANCE,
  VIDEO_CREATIVE_MEDIA_TYPES,
  VIDEO_REVIEW_KINDS,
  VIDEO_SCENE_FITS,
  VIDEO_SUPPORT_CLIP_KINDS,
  VIDEO_TRANSITION_KINDS,
} from './limits';
import {
  anyNumber,
  choiceOf,
  endAfterStart,
  fileId,
  filledText,
  flag,
  mustBe,
  notNegative,
  numberIn,
  record,
  show,
  thumbnail,
  timeText,
} from './refusals';

const shortText = filledText(LIMITS.string);

/** The part of a media file that a scene shows, in seconds of the file. */
export const VideoSceneSourceSchema = v.pipe(
  record(
    { file: shortText, in: notNegative, out: anyNumber },
    mustBe('an object with file, in and out'),
  ),
  rules((source, refuse) => {
    if (source.out <= source.in)
      refuse(`must be greater than in (${timeText(source.in)}), got ${show(source.out)}`, 'out');
  }),
);
export type VideoSceneSource = v.InferInput<typeof VideoSceneSourceSchema>;

/** A part to record again, relative to the start of the scene. */
const ReviewRange = record(
  { start: notNegative, end: anyNumber, note: shortText },
  'Expected an object',
);

/** Marks a scene, or some ranges of it, for recording again. */
export const VideoSceneReviewSchema = record(
  {
    kind: choiceOf(VIDEO_REVIEW_KINDS),
    note: shortText,
    ranges: v.optional(v.pipe(v.array(ReviewRange), v.minLength(1), v.maxLength(100))),
  },
  mustBe('an object with kind and note'),
);
export type VideoSceneReview = v.InferInput<typeof VideoSceneReviewSchema>;

/** Data for restoring the trimmed part at one end of a scene. */
const TrimEdge = record(
  {
    /** The last revision that contains the trimmed part, and the id of the scene there. */
    revision: shortText,
    sceneId: shortText,
    /** Trimmed duration in seconds. */
    hidden: v.pipe(v.number(), v.gtValue(0), v.maxValue(LIMITS.duration)),
    /** Whether later parts of the video were shifted. */
    linked: v.boolean(),
    /** If nothing was shifted, the blank scene that fills the gap. */
    gapId: v.optional(shortText),
  },
  'Expected an object',
);
export type VideoTrimEdge = v.InferInput<typeof TrimEdge>;

const sceneFields = {
  id: shortText,
  name: shortText,
  start: notNegative,
  end: anyNumber,
  source: v.optional(VideoSceneSourceSchema),
  /** Marks a blank scene that fills the gap of another one. */
  gap: v.optional(v.literal(true)),
  gapFor: v.optional(shortText),
  fit: v.optional(choiceOf(VIDEO_SCENE_FITS)),
  /** Whether the audio of the source is played. */
  audio: v.optional(flag),
  generated: v.optional(flag),
  zoom: v.optional(numberIn(LIMITS.zoom)),
  thumb: v.optional(thumbnail(LIMITS.thumb)),
  review: v.optional(VideoSceneReviewSchema),
  trim: v.optional(
    record({ start: v.optional(TrimEdge), end: v.optional(TrimEdge) }, 'Expected an object'),
  ),
};

interface ReviewedScene {
  start: number;
  end: number;
  review?: VideoSceneReview;
}

const reviewInsideScene = <T extends ReviewedScene>() =>
  rules<T>(({ start, end, review }, refuse) => {
    let previousEnd = 0;
    review?.ranges?.forEach((range, index) => {
      const fits =
        range.start >= previousEnd &&
        range.end > range.start &&
        range.end <= end - start + TOLERANCE;
      if (!fits)
        refuse('must be ordered, non-overlapping and inside the scene', 'review', 'ranges', index);
      previousEnd = range.end;
    });
  });

/** A scene of the main track. */
export const VideoSceneSchema = v.pipe(record(sceneFields), endAfterStart(), reviewInsideScene());
export type VideoScene = v.InferInput<typeof VideoSceneSchema>;

/** A scene on a layer above the main track. */
export const VideoLayerSceneSchema = v.pipe(
  record({ ...sceneFields, layer: wholeNumber(1, LIMITS.sceneLayers) }),
  endAfterStart(),
  reviewInsideScene(),
);
export type VideoLayerScene = v.InferInput<typeof VideoLayerSceneSchema>;

/** A transition between two scenes of the main track. */
export const VideoTransitionSchema = record({
  id: shortText,
  /** Time of the cut between the two scenes. */
  at: anyNumber,
  kind: choiceOf(VIDEO_TRANSITION_KINDS),
  /** In seconds. Required for all transitions except cuts. */
  duration: v.optional(v.custom<number>(Number.isFinite, mustBe('a number greater than 0'))),
});
export type VideoTransition = v.InferInput<typeof VideoTransitionSchema>;

export type VideoCreativeMediaType = (typeof VIDEO_CREATIVE_MEDIA_TYPES)[number];

export const isVideoCreativeMediaType = isOneOf(VIDEO_CREATIVE_MEDIA_TYPES);

const MEDIA_EXTENSIONS: Readonly<Record<VideoCreativeMediaType, string>> = {
  'video/mp4': 'mp4',
  'image/jpeg': 'jpg',
  'image/png': 'png',
  'image/webp': 'webp',
};

/** Path of a support clip within the files of a video. */
export const videoSupportFile = (
  artifactId: string,
  mediaType: VideoCreativeMediaType = 'video/mp4',
): string => `support/${artifactId}.${MEDIA_EXTENSIONS[mediaType]}`;

/** An image or clip above the main track: a cutaway, or a restyled part of the video. */
export const VideoSupportClipSchema = v.pipe(
  record(
    {
      id: shortText,
      artifactId: fileId(180),
      mediaType: v.optional(v.picklist(VIDEO_CREATIVE_MEDIA_TYPES)),
      file: shortText,
      /** Description of the content. */
      prompt: trimmedText(1, 4000),
      start: notNegative,
      end: notNegative,
      /** Start time within its own media file. */
      sourceIn: v.optional(notNegative),
      /** Absent for a clip on the support lane. */
      layer: v.optional(wholeNumber(1, LIMITS.sceneLayers)),
      /** Path of a rendered video that includes the clip. */
      bakedIn: v.optional(v.pipe(v.string(), v.maxLength(400))),
      kind: v.optional(v.picklist(VIDEO_SUPPORT_CLIP_KINDS)),
    },
    'Expected an object',
  ),
  rules(({ artifactId, mediaType, file, start, end }, refuse) => {
    if (file !== videoSupportFile(artifactId, mediaType))
      refuse('must match the support artifact', 'file');
    if (end <= start) refuse('must be greater than start', 'end');
  }),
);
export type VideoSupportClip = v.InferInput<typeof VideoSupportClipSchema>;
