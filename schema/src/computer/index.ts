// Written by "npm run index -w schema": run it after adding a name.

export {
  COMPUTER_COMMAND_OUTPUT_MAX_CHARS,
  type ComputerCommand,
  ComputerCommandKind,
  ComputerCommandSchema,
  encodeTerminalFrame,
  encodeTerminalInput,
  encodeTerminalResize,
  foldComputerCommands,
  TERMINAL_INPUT,
  TERMINAL_RESIZE,
} from './computerCommands';
export {
  type ComputerProviderDescriptor,
  ComputerProviderDescriptorSchema,
  type ComputerProviderField,
  ComputerProviderFieldSchema,
  type ComputerProviderSettings,
  ComputerProviderSettingsSchema,
  type ComputerProviderUpdate,
  ComputerProviderUpdateSchema,
} from './computerProviders';
export {
  COMPUTER_UPDATE_STAGES,
  type ComputerReleaseReason,
  ComputerReleaseReasonSchema,
  type ComputerStatus,
  ComputerStatusSchema,
  type ComputerUpdate,
  ComputerUpdateSchema,
} from './computerStatus';
