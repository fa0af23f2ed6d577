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

/** The stretch of a media file that a scene shows, in seconds of that file. */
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

/** A stretch to record again; its times count from the start of the scene. */
const ReviewRange = record(
  { start: notNegative, end: anyNumber, note: shortText },
  'Expected an object',
);

/** Asks to record a scene again: all of it, or the ranges named. */
export const VideoSceneReviewSchema = record(
  {
    kind: choiceOf(VIDEO_REVIEW_KINDS),
    note: shortText,
    ranges: v.optional(v.pipe(v.array(ReviewRange), v.minLength(1), v.maxLength(100))),
  },
  mustBe('an object with kind and note'),
);
export type VideoSceneReview = v.InferInput<typeof VideoSceneReviewSchema>;

/** What trims have hidden at one edge of a scene, and where to find it again. */
const TrimEdge = record(
  {
    /** The revision of the timeline that still shows it, and the scene's id there. */
    revision: shortText,
    sceneId: shortText,
    /** Seconds. */
    hidden: v.pipe(v.number(), v.gtValue(0), v.maxValue(LIMITS.duration)),
    /** Whether the rest of the video moved along. */
    linked: v.boolean(),
    /** The blank scene that holds the freed time when nothing moved. */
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
  /** A stretch without a picture, and the scene whose place it holds. */
  gap: v.optional(v.literal(true)),
  gapFor: v.optional(shortText),
  fit: v.optional(choiceOf(VIDEO_SCENE_FITS)),
  /** Whether the sound of the source plays too. */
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

/** A piece of the main track. */
export const VideoSceneSchema = v.pipe(record(sceneFields), endAfterStart(), reviewInsideScene());
export type VideoScene = v.InferInput<typeof VideoSceneSchema>;

/** A scene on a numbered layer above the main track. */
export const VideoLayerSceneSchema = v.pipe(
  record({ ...sceneFields, layer: wholeNumber(1, LIMITS.sceneLayers) }),
  endAfterStart(),
  reviewInsideScene(),
);
export type VideoLayerScene = v.InferInput<typeof VideoLayerSceneSchema>;

/** How one scene of the main track gives way to the next. */
export const VideoTransitionSchema = record({
  id: shortText,
  /** The boundary of the two scenes. */
  at: anyNumber,
  kind: choiceOf(VIDEO_TRANSITION_KINDS),
  /** Seconds. All but a cut need it. */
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

/** Where a support clip lies among the files of a video. */
export const videoSupportFile = (
  artifactId: string,
  mediaType: VideoCreativeMediaType = 'video/mp4',
): string => `support/${artifactId}.${MEDIA_EXTENSIONS[mediaType]}`;

/** A picture or clip shown over the main track: a cutaway, or a stretch in a new look. */
export const VideoSupportClipSchema = v.pipe(
  record(
    {
      id: shortText,
      artifactId: fileId(180),
      mediaType: v.optional(v.picklist(VIDEO_CREATIVE_MEDIA_TYPES)),
      file: shortText,
      /** What it shows. */
      prompt: trimmedText(1, 4000),
      start: notNegative,
      end: notNegative,
      /** Where in its own media it begins. */
      sourceIn: v.optional(notNegative),
      /** Without one it lies on the support lane, apart from the layers. */
      layer: v.optional(wholeNumber(1, LIMITS.sceneLayers)),
      /** The rendered video that already shows it. */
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
