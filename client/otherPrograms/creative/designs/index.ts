export {
  applyDesignStylePreset,
  applyDesignTextTransform,
  DESIGN_FONT_OPTIONS,
  DESIGN_SHADOW_PRESETS,
  DESIGN_TEXT_STYLE_PRESETS,
  designColorWithOpacity,
} from './designStyles';
export {
  COVER_HEADLINE_LAYER_ID,
  coverHeadlineLayer,
  DESIGN_ARTIFACT_SUFFIX,
  designArtifactName,
  designCanvasForImage,
  selectDesignVersion,
  withDesignVersion,
} from './designVersions';
