import * as v from 'valibot';
import { integer, wholeNumber } from '../shared/fields';

/** Type of a command on a bot's computer. */
export const ComputerCommandKind = v.picklist([
  'shell',
  'write_file',
  'attach_file',
  'open_path',
  'launch_app',
]);
export type ComputerCommandKind = v.InferInput<typeof ComputerCommandKind>;

/** Longer output is truncated before it is stored. */
export const COMPUTER_COMMAND_OUTPUT_MAX_CHARS = 16_000;

/** An update of a command. All updates of a command have the same `executionId`. */
export const ComputerCommandSchema = v.object({
  executionId: v.string(),
  kind: ComputerCommandKind,
  command: v.string(),
  cwd: v.string(),
  status: v.picklist(['running', 'done']),
  exitCode: v.nullable(integer),
  output: v.string(),
  /** Size of the output before truncation. */
  bytes: v.optional(wholeNumber(0)),
});
export type ComputerCommand = v.InferInput<typeof ComputerCommandSchema>;

/** Merges updates into the latest state of each command, ordered by start. */
export function foldComputerCommands(commands: readonly ComputerCommand[]): ComputerCommand[] {
  const latest = new Map<string, ComputerCommand>();
  for (const command of commands) {
    const late = command.status === 'running' && latest.get(command.executionId)?.status === 'done';
    if (!late) latest.set(command.executionId, command);
  }
  return [...latest.values()];
}

export const TERMINAL_INPUT = 0;
export const TERMINAL_RESIZE = 1;

/** Encodes a terminal frame: type (1 byte), payload length (4 bytes), payload. */
export function encodeTerminalFrame(type: number, payload: Uint8Array): Uint8Array<ArrayBuffer> {
  const frame = new Uint8Array(5 + payload.length);
  const view = new DataView(frame.buffer);
  view.setUint8(0, type);
  view.setUint32(1, payload.length);
  frame.set(payload, 5);
  return frame;
}

export const encodeTerminalInput = (text: string) =>
  encodeTerminalFrame(TERMINAL_INPUT, new TextEncoder().encode(text));

const cells = (size: number) => Math.min(Math.max(Math.round(size) || 1, 1), 1000);

/** Both sizes are in character cells, from 1 to 1000. */
export function encodeTerminalResize(first: number, second: number): Uint8Array<ArrayBuffer> {
  const payload = new DataView(new ArrayBuffer(4));
  payload.setUint16(0, cells(first));
  payload.setUint16(2, cells(second));
  return encodeTerminalFrame(TERMINAL_RESIZE, new Uint8Array(payload.buffer));
}
