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
  imageReviewDecision,
  imageSelectionArgs,
  isExpiredImageApproval,
  resolveImageAnswer,
  resolveImagePlanAnswer,
  sortImagePicks,
} from './imageAnswers';
export {
  studioImageCopy,
  studioImageLabels,
  studioReceiptCaption,
  studioVersionCaption,
} from './imageCaptions';
export type { StudioImageCopy } from './imageCaptionTexts';
