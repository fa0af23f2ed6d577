export {
  chatModelChoices,
  connectedModelChoices,
  connectionsForModel,
  credentialForModel,
  type ModelChoice,
} from './catalog';
export {
  filterModelChoices,
  groupModelChoices,
  type ModelChoiceGroup,
  modelCatalogSearchText,
  modelChoiceSearchText,
} from './choiceGroups';
export { addressEdit, modelEdit, protocolEdit, reasoningEdit } from './compatibleEdits';
export {
  canUseCompatibleModelAsDefault,
  compatibleModelRows,
  connectionMaxTokensField,
  savedCompatibleModelIds,
  toggleEnabledModelId,
} from './compatibleModels';
export {
  createModelConnection,
  MODEL_CONNECT_TIMEOUT_MS,
  type ModelConnectionController,
} from './connectionController';
export {
  compatibleConnectionReady,
  connectionFormFields,
  connectionFormModelId,
  type ModelConnectionForm,
  type ModelConnectRequestResult,
  modelConnectRequest,
} from './connectionForm';
export {
  type ConnectionFeedback,
  connectionTitle,
  currentConnection,
  gatewayRouting,
  headersRefusal,
  isConnectionComplete,
  knownModelIds,
  type ModelConnectionState,
  savedHeaderNames,
  selectedModel,
  shownHeaderRows,
} from './connectionView';
export type { ModelCall } from './modelCalls';
export {
  isSameProvider,
  modelOptionKey,
  parseModelOptionKey,
  pickCatalogModelId,
  resolveSelectableModelId,
  selectableModelId,
} from './modelIds';
export {
  botsWithOwnModel,
  POPULAR_MODEL_PROVIDER_IDS,
  platformMediaLabel,
  popularModelProvidersFirst,
} from './providers';
export {
  catalogEntryOf,
  DEFAULT_MODEL_KEY,
  pickedModelPatch,
  type RoleNames,
  type RoleSlot,
  roleModelLabel,
  roleModels,
  rolePickerChoices,
  roleProviderName,
  roleThinkingLevels,
} from './roleModels';
export {
  createModelRoleSettings,
  type ModelRoleController,
  type ModelRoleSettingsSnapshot,
  type ModelRoleTransport,
  modelRoleListPatch,
} from './roleSettings';
export { createModelProbe, initialModelProbeState, type ModelProbeState } from './serverProbe';
export { type SignInController, type SignInState, waitForModelOAuth } from './signInController';
export {
  cancelModelOAuthAttempt,
  finishModelOAuthAttempt,
  waitForModelOAuthCompletion,
} from './subscriptionSignIn';
export {
  COMPATIBLE_THINKING_LEVELS,
  clampCatalogThinkingLevel,
  compatibleThinkingLevels,
  thinkingLevelLabel,
} from './thinkingLevels';
