import * as v from 'valibot';

import { Id, numberFrom, wholeNumber } from '../shared/fields';
import { getVideoCaptionTemplate } from './captionTemplates';
import { VIDEO_TIMELINE_LIMITS as LIMITS, VIDEO_CAPTION_STYLE_DEFAULTS } from './limits';
import { filledText, strictNumber } from './refusals';
import type { VideoCaptionStyle } from './soundTrack';
import { type VideoTimeline, VideoTimelineSchema } from './timeline';

const revision = wholeNumber(1);

/** What the preview leaves out, and is played live over it. */
const LiveLayers = v.object({
  captions: v.boolean(),
  soundEffects: v.boolean(),
  music: v.optional(v.boolean()),
  /** Support clips. */
  cutaways: v.optional(v.boolean()),
  /** The voice clean-up. */
  voice: v.optional(v.boolean()),
  voiceGain: v.optional(v.boolean()),
});
export type VideoLiveLayers = v.InferInput<typeof LiveLayers>;

/** A video open for editing, with its latest preview. */
export const VideoWorkspaceSchema = v.object({
  externalCatalogsHidden: v.optional(v.boolean()),
  studioVoiceAvailable: v.optional(v.boolean()),
  timeline: VideoTimelineSchema,
  version: revision,
  updatedAt: v.string(),
  timelineArtifactId: Id,
  projectName: v.optional(v.string()),
  previewArtifactId: v.nullable(Id),
  previewLiveLayers: v.optional(LiveLayers),
  /** The stretches of the preview that, played in a row, show the timeline. Without them, all of it. */
  previewSpans: v.nullish(
    v.array(v.strictTuple([numberFrom(0), v.pipe(numberFrom(0), v.gtValue(0))])),
  ),
  /** The revision that the preview shows. */
  previewVersion: v.nullable(revision),
});
export type VideoWorkspace = v.InferInput<typeof VideoWorkspaceSchema>;

/** A row of the list of videos. */
export const VideoProjectSummarySchema = v.object({
  /** The artifact that holds the timeline, and its name. */
  artifactId: Id,
  name: v.string(),
  title: filledText(LIMITS.string),
  duration: strictNumber({ min: 0, max: LIMITS.duration }, 'a number from 0 to 600 seconds'),
  width: wholeNumber(1),
  height: wholeNumber(1),
  sceneCount: wholeNumber(0),
  version: revision,
  updatedAt: v.string(),
  /** The one that is open. */
  active: v.boolean(),
  hasPreview: v.optional(v.boolean()),
  completed: v.optional(v.boolean()),
  inProgress: v.optional(v.boolean()),
});
export type VideoProjectSummary = v.InferInput<typeof VideoProjectSummarySchema>;

/** The height of a line of text, as a fraction of the frame's shorter side. */
const TEXT_HEIGHTS = { sm: 0.074, md: 0.0889, lg: 0.104 };

/** The centre of a caption, as fractions of the frame. */
export function videoCaptionCenter(
  { x = 0.5, y, size = 'md', fontScale = 1, position }: VideoCaptionStyle,
  width: number,
  height: number,
): { x: number; y: number } {
  const isPortrait = height > width;
  const halfText =
    (Math.min(width, height) * TEXT_HEIGHTS[size] * fontScale) / (2 * Math.max(height, 1));
  const centers = {
    top: (isPortrait ? 0.15 : 0.1) + halfText,
    center: 0.5,
    bottom: (isPortrait ? 0.65 : 0.93) - halfText,
  };
  return { x, y: y ?? centers[position ?? 'bottom'] };
}

/** The whole style of a caption, from styles of rising precedence. */
export function resolveVideoCaptionStyle(...styles: (VideoCaptionStyle | undefined)[]) {
  const merged: VideoCaptionStyle = Object.assign({}, ...styles.map(givenMembers));
  const template = getVideoCaptionTemplate(merged.template);
  return {
    ...VIDEO_CAPTION_STYLE_DEFAULTS,
    ...((merged.template ?? 'custom') !== 'custom' && template.preset),
    ...merged,
    template: template.id,
    templateMeta: template,
  };
}

const givenMembers = (style: VideoCaptionStyle = {}): VideoCaptionStyle =>
  Object.fromEntries(Object.entries(style).filter(([, member]) => member != null));

/** Whether the AI makes the voice of a video, and whether that voice is there already. */
export function videoVoiceEnhancementState(
  { voiceClean, voice }: Pick<VideoTimeline, 'voiceClean' | 'voice'>,
  ready: boolean,
): { enabled: boolean; prepared: boolean } {
  if (!voiceClean) return { enabled: false, prepared: false };
  const { level, source, file, aiFile, aiPreviewRevision, studioArtifactId } = voiceClean;
  const enabled = level === 'ai';
  const isCleaned = Boolean(source && file && file !== source);
  const prepared =
    Boolean(studioArtifactId || aiPreviewRevision || (aiFile && aiFile !== source)) ||
    (enabled && (ready || (isCleaned && voice.some((block) => block.file === file))));
  return { enabled, prepared };
}
