// Written by "npm run index -w schema": run it after adding a name.

export { COMPUTER_COMMAND_OUTPUT_MAX_CHARS, ComputerCommandKind, ComputerCommandSchema, encodeTerminalFrame, encodeTerminalInput, encodeTerminalResize, foldComputerCommands, TERMINAL_INPUT, TERMINAL_RESIZE, type ComputerCommand } from './computerCommands';
export { ComputerProviderDescriptorSchema, ComputerProviderFieldSchema, ComputerProviderSettingsSchema, ComputerProviderUpdateSchema, type ComputerProviderDescriptor, type ComputerProviderField, type ComputerProviderSettings, type ComputerProviderUpdate } from './computerProviders';
export { COMPUTER_UPDATE_STAGES, ComputerReleaseReasonSchema, ComputerStatusSchema, ComputerUpdateSchema, type ComputerReleaseReason, type ComputerStatus, type ComputerUpdate } from './computerStatus';
