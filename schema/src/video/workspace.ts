import * as v from 'valibot';

import { Id, numberFrom, wholeNumber } from '../shared/fields';
import { getVideoCaptionTemplate } from './captionTemplates';
import { VIDEO_TIMELINE_LIMITS as LIMITS, VIDEO_CAPTION_STYLE_DEFAULTS } from './limits';
import { filledText, strictNumber } from './refusals';
import type { VideoCaptionStyle } from './soundTrack';
import { type VideoTimeline, VideoTimelineSchema } from './timeline';

const revision = wholeNumber(1);

/** Layers that the preview doesn't contain. They are rendered live above it. */
const LiveLayers = v.object({
  captions: v.boolean(),
  soundEffects: v.boolean(),
  music: v.optional(v.boolean()),
  cutaways: v.optional(v.boolean()),
  /** Voice enhancement. */
  voice: v.optional(v.boolean()),
  voiceGain: v.optional(v.boolean()),
});
export type VideoLiveLayers = v.InferInput<typeof LiveLayers>;

/** An open video with its latest preview. */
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
  /**
   * Parts of the preview that make up the timeline when played in sequence. Absent for the whole
   * preview.
   */
  previewSpans: v.nullish(
    v.array(v.strictTuple([numberFrom(0), v.pipe(numberFrom(0), v.gtValue(0))])),
  ),
  /** Revision of the timeline that the preview shows. */
  previewVersion: v.nullable(revision),
});
export type VideoWorkspace = v.InferInput<typeof VideoWorkspaceSchema>;

/** A video in a list. */
export const VideoProjectSummarySchema = v.object({
  /** Id of the artifact that contains the timeline, and its name. */
  artifactId: Id,
  name: v.string(),
  title: filledText(LIMITS.string),
  duration: strictNumber({ min: 0, max: LIMITS.duration }, 'a number from 0 to 600 seconds'),
  width: wholeNumber(1),
  height: wholeNumber(1),
  sceneCount: wholeNumber(0),
  version: revision,
  updatedAt: v.string(),
  active: v.boolean(),
  hasPreview: v.optional(v.boolean()),
  completed: v.optional(v.boolean()),
  inProgress: v.optional(v.boolean()),
});
export type VideoProjectSummary = v.InferInput<typeof VideoProjectSummarySchema>;

/** Line height as a fraction of the frame's shorter side. */
const TEXT_HEIGHTS = { sm: 0.074, md: 0.0889, lg: 0.104 };

/** Center of a caption, as fractions of the frame. */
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

/** Merges caption styles. Later ones take precedence. */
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

/** Whether AI voice enhancement is enabled, and whether its result is available. */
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
