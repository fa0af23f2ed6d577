export { type ArtifactPreview, computePreview } from './artifactPreview';
export {
  type ArtifactTarget,
  artifactThreadTarget,
  fitImageSize,
  type ImageSize,
  type InlineImageBlock,
  isInlineImageBlock,
  isInlineImageMimeType,
  matchesArtifactQuery,
} from './artifactRules';
export { artifactCacheFileName, artifactShareFileName } from './fileNames';
export { clampedPan, imageDismissBackdropOpacity, shouldDismissImage } from './imageGestures';
export { SANDBOXED_ARTIFACT_CSP, withSandboxedArtifactCsp } from './sandboxPolicy';
