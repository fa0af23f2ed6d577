export {
  clampVideoTime,
  formatVideoTime,
  isVideoTimelineArtifactName,
  VIDEO_PREVIEW_ARTIFACT_SUFFIX,
  VIDEO_TIMELINE_ARTIFACT_SUFFIX,
  videoPreviewArtifactName,
  videoPreviewArtifactNameFor,
  videoSlug,
  videoTimelineArtifactName,
} from './names';
export {
  type VideoTimelineSummary,
  videoTimelineSummary,
  videoTimelineSummaryLine,
} from './timelineSummary';
