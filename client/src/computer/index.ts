export { computerLabel, controlLabel, previewPlaceholder } from './computerLabels';
export {
  type ComputerCall,
  type ComputerSession,
  createComputerSession,
} from './computerSession';
export {
  type ComputerState,
  hasControl,
  isStarting,
  offersScreenRetry,
  screenPlaceholder,
  stepToRetry,
  type TakeoverRequest,
} from './computerState';
export {
  COMPUTER_KEYBOARD_READY_MESSAGE,
  type ComputerKeyboardBridge,
  type ComputerKeyName,
  commandsForKeyboardChange,
  computerKeyboardChanges,
  computerKeyboardReadyProbe,
  computerKeyboardScript,
  createComputerKeyboardBridge,
  isComputerKeyboardReadyMessage,
  type KeyboardChange,
  type KeyboardCommand,
  NATIVE_COMPUTER_KEYBOARD_BOOT,
} from './keyboardCommands';
export { createKeyboardInput, type KeyboardInput } from './keyboardInput';
export { COMPUTER_HEARTBEAT_MS, COMPUTER_LIFECYCLE_TIMEOUT_MS } from './lifecycle';
export {
  type ComputerAction,
  type ComputerRefresh,
  type ComputerRefreshCallbacks,
  createComputerRefresh,
} from './refreshController';
export {
  embeddableScreenUrl,
  fromScreenPage,
  isProxiedScreenPage,
  nextLoadedScreenUrl,
  readScreenUrl,
  retainScreenSource,
  SCREEN_URL_OPEN_ATTEMPTS,
  SCREEN_URL_RENEW_LEAD_MS,
  SCREEN_URL_RENEW_MS,
  SCREEN_URL_REPLACE_WINDOW_MS,
  SCREEN_URL_RETRY_DELAY_MS,
  screenCapabilityExpiresAt,
  screenPageState,
  screenPageStatus,
  screenRenewReadAt,
  screenStreamKey,
} from './screenAddress';
export type { ScreenConnection } from './screenConnection';
export {
  createScreenReconnect,
  createScreenReconnects,
  SCREEN_PAGE_STATES,
  SCREEN_PROBE_PARAM,
  SCREEN_RECONNECT_DELAY_MS,
  SCREEN_RECONNECT_EVERY_MS,
  SCREEN_RECONNECT_PROBE_MS,
  SCREEN_RECONNECT_WAIT_MS,
  type ScreenPageState,
  type ScreenReconnect,
  screenProbeUrl,
  waitForScreenPage,
} from './screenReconnect';
export {
  type ComputerUpdateAction,
  type ComputerUpdateStage,
  type ComputerUpdates,
  type ComputerUpdatesSnapshot,
  computerUpdateNeedsAttention,
  computerUpdateStages,
  createComputerUpdates,
} from './updateJobs';
