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
  imageChoiceAnswer,
  imageChoiceDraft,
  type ImageGrid,
  imageReviewDecision,
  imageSelectionArgs,
  isExpiredImageApproval,
  resolveImageAnswer,
  resolveImagePlanAnswer,
} from './imageAnswers';
export { hasImagePick, toggleImageFormat, toggleImagePick } from './imageChoices';
export {
  studioImageCopy,
  studioImageLabels,
  studioReceiptCaption,
  studioVersionCaption,
} from './imageCaptions';
export type { StudioImageCopy } from './imageCaptionTexts';
