// Written by "npm run index -w schema": run it after adding a name.

export { describeDesignBrief, designBriefCopy, emptyDesignBrief, type DesignBrief, type DesignBriefCopy, type DesignCast, type DesignReference, type DesignText, type DesignUse } from './designBrief';
export { DESIGN_PRESETS, DesignPresetIdSchema, type DesignPresetId } from './designPresets';
export { IMAGE_ENGINES, IMAGE_QUALITIES, ImageEngineSchema, ImageQualitySchema, NamedImageEngineSchema, type ImageEngine, type ImageQuality, type NamedImageEngine } from './imageEngines';
export { GenerateReelCoverInput, IMAGE_ASPECT_RATIOS, IMAGE_DESIGN_CHOICES, IMAGE_FORMAT_IDS, IMAGE_FORMAT_RATIOS, IMAGE_REQUEST_MAX_IMAGES, IMAGE_REQUEST_MAX_VERSIONS, ImageBrandLogoSchema, ImageDesignChoiceSchema, imageFormat, ImageFormatIdSchema, ImagePickSchema, ImageRequestSchema, ImageSelectionSchema, REEL_COVER_RUN_PREFIX, ReelCoverProgress, selectedImageCount, type ImageAspectRatio, type ImageBrandLogo, type ImageDesignChoice, type ImageFormatId, type ImagePick, type ImageRequest, type ImageSelection } from './imageRequest';
export { creativeWorkflowsContract, localCreativeWorkflow, publishedWorkflow, type LocalCreativeWorkflow, type PublishedWorkflow, type WorkflowJob, type WorkflowMedia, WORKFLOW_INPUT_FORMATS, WORKFLOW_INPUT_LIMIT, workflowJob, workflowMedia } from './workflowsContract';
