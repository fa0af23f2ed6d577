export {
  type ApiBaseResult,
  apiBaseWarning,
  displayApiHost,
  LOCAL_API,
  normalizeApiBase,
} from './addressRules';
export {
  type BodyBounds,
  cancelResponseBody,
  ResponseBodyTooLargeError,
  readBoundedJsonResponse,
  readBoundedResponseBytes,
  readJsonObjectWithin,
  readResponseWithin,
} from './boundedBody';
export {
  authErrorMessage,
  type CredentialIssue,
  credentialIssue,
  errorEnglish,
  errorTemplate,
  isAbandonedRequest,
  isConnectionFailure,
  isNetworkFailure,
  isServerUnreachable,
  isTechnicalErrorMessage,
  isUnreachableStatus,
  userErrorMessage,
} from './classifyError';
export {
  AiConsentBlocked,
  type AiConsentGate,
  type AiConsentTarget,
  aiConsentTarget,
  aiDataUsesForProcedure,
  ensureAiDataConsent,
  isAiConsentRefused,
} from './consentRules';
export { type CreationAttempts, createOnce, settleCreation } from './createOnce';
export {
  type AccountDisplay,
  accountDisplay,
  displayIdentityEvent,
  displayIdentityResult,
  displayMessageBlock,
  displayName,
  identitySource,
  identitySourceField,
  isOpaqueName,
  preserveIdentitySource,
} from './displayIdentity';
export {
  authErrorText,
  authResponseErrorText,
  computerBootErrorDetail,
  credentialIssueText,
  errorText,
  isOfflineText,
  type LoadFailureKind,
  loadFailureKind,
  sessionSaveErrorText,
  voiceAccountErrorText,
} from './errorText';
export {
  createEventFrames,
  MAX_MOBILE_RPC_RESPONSE_BYTES,
  type StreamEvent,
} from './eventFrames';
export { trackIdempotent } from './idempotent';
export { failureOf, keepOpen } from './keepOpen';
export {
  CALL_NOT_RINGING_ERROR,
  MAX_PASSWORD_LENGTH,
  MODEL_IMAGE_INPUT_ERROR,
  MODEL_IMAGE_INPUT_UNKNOWN,
} from './knownErrors';
export { listedRecords } from './listedRecords';
export {
  captureSession,
  endSessionTasks,
  mayHaveArrived,
  settleChange,
  settleDeletion,
  startRetryWindow,
} from './lostResponse';
export {
  abortableDelay,
  anySignal,
  errorStatus,
  hasServerFailed,
  isRetryableError,
  isUnauthorizedError,
  MAX_RETRY_AFTER_MS,
  parseRetryAfter,
  type RequestDeadline,
  requestDeadline,
  retryDelayMs,
  SLOWEST_BYTES_PER_MS,
  withAbort,
} from './retry';
export { socketOrigin } from './socketOrigin';
