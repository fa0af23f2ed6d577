export { cropVideoAudioPeaks, sampleAudioWindow } from './audioPeaks';
export { styleCaptionTrack } from './captionStyles';
export { moveVideoClip, moveVideoTransitionBoundary } from './clipMoves';
export {
  clampVideoZoom,
  fitVideoZoom,
  layoutVideoLanes,
  VIDEO_LANES,
  VIDEO_ZOOM,
  type VideoClipBounds,
  type VideoLaneItem,
  type VideoRulerTick,
  videoClipBounds,
  videoClipRows,
  videoLanesWidth,
  videoRulerTicks,
  videoTimeToX,
  videoTransitionBounds,
  videoXToTime,
} from './editorLayout';
export { freshVideoPartId } from './editTools';
export { applyVideoGain, type VideoGainEdit, videoGainAmplitude } from './gain';
export { type VideoSceneEdge, videoTrimRestoreSpan } from './lengthenedScene';
export { editVideoPicture } from './pictureEdits';
export {
  videoCaptionWordIndexAt,
  videoClipIndexAt,
  videoSceneIndexAt,
  videoTopSceneLayerAt,
  videoTopSupportAt,
} from './playback';
export {
  canAdoptVideoVoiceGain,
  VIDEO_EDITOR_BASE_MARKER,
  VIDEO_LAYERED_BASE_MARKER,
  VIDEO_VOICE_GAIN_BASE_MARKER,
  type VideoPreview,
  videoDraftAfter,
  videoPreviewLayersForEdit,
} from './previewDrafts';
export {
  formatVideoPreviewLink,
  parseVideoPreviewLink,
  type VideoPreviewLink,
} from './previewLinks';
export {
  cutVideoPreviewSpans,
  restoreVideoPreviewSpans,
  type VideoDraftPosition,
  type VideoPreviewSpans,
  videoDraftPosition,
  videoTimelineToDraftTime,
} from './previewSpans';
export { videoRenderUnchanged } from './renderInputs';
export { canSkipVideoRange, decideVideoRetake, markVideoRetake } from './retakes';
export { deleteVideoScene, type VideoDeletionOptions } from './sceneDeletion';
export {
  detachSceneVoice,
  keepVideoScene,
  sliceVideoScene,
  splitVideoAudio,
  videoSceneVoice,
} from './scenePieces';
export { trimVideoScene, videoSceneTrimLimits } from './sceneTrims';
export { remapVideoSpeech, type VideoSpeechRange, videoSceneSpeech } from './speech';
export {
  spliceVideoEffects,
  spliceVideoLayers,
  spliceVideoSupport,
  type VideoSpliceSegment,
} from './splices';
