// English messages by which several modules identify a server error.

export const MODEL_IMAGE_INPUT_ERROR =
  'This model cannot read images. Choose a model that supports images.';
export const MODEL_IMAGE_INPUT_UNKNOWN = 'Image input is not configured for this model.';
export const CALL_NOT_RINGING_ERROR = 'This call is no longer ringing.';

export const MAX_PASSWORD_LENGTH = 128;
