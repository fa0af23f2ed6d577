export {
  type CreativeAppAction,
  type CreativeAppContext,
  creativeAppActions,
  creativeSurface,
  creativeTool,
  generationPrompt,
  lacksHeadline,
  type MediaKind,
  takesDesignBrief,
  takesReferenceImage,
} from './creativeAppActions';
export {
  chooseImageQuantity,
  formatImageUsd,
  formatSettledImageUsd,
  imageCount,
  imagePickLimit,
  imageSelectionFits,
  imageSlots,
  imageTotalUsd,
  imageUnitUsd,
  maxImageVersions,
  maxImageVersionsFor,
} from './imageAmounts';
export {
  type ImageAnswer,
  type ImageGrid,
  imageChoiceAnswer,
  imageChoiceDraft,
  imageReviewDecision,
  imageSelectionArgs,
  isExpiredImageApproval,
  resolveImageAnswer,
  resolveImagePlanAnswer,
} from './imageAnswers';
export {
  imageOptionNames,
  studioImageCopy,
  studioImageLabels,
  studioReceiptCaption,
  studioVersionCaption,
} from './imageCaptions';
export type { StudioImageCopy } from './imageCaptionTexts';
export {
  hasImagePick,
  missingImageChoice,
  toggleImageFormat,
  toggleImagePick,
} from './imageChoices';
