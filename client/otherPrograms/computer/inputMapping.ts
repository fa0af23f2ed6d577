// Sends keys and pointer events from a web page to a bot's computer, and records them.
import type { SandboxKind } from '@wemblix/schema/shared';

import { errorTemplate } from '../../src/server';

export const TEACHING_SESSION_ACTIVE_ERROR = 'A teaching session is already active';
export const DEFAULT_TEACH_RECORDING_TTL_MS = 600_000;
const MIN_TEACH_RECORDING_TTL_MS = 1000;

export const isTeachingSessionActiveError = (error: unknown): boolean =>
  errorTemplate(error).trim() === TEACHING_SESSION_ACTIVE_ERROR;

/** The lifetime of a recording, from the environment of the server. */
export function teachRecordingTtlMs(): number {
  const ttl = Number(process.env.TEACH_RECORDING_TTL_MS ?? DEFAULT_TEACH_RECORDING_TTL_MS);
  return Number.isFinite(ttl) && ttl >= MIN_TEACH_RECORDING_TTL_MS
    ? ttl
    : DEFAULT_TEACH_RECORDING_TTL_MS;
}

/** The names of recorded keys: in the DOM, and on the computer. */
const NAMED_KEYS: ReadonlyMap<string, string> = new Map([
  ['Enter', 'Return'],
  ['Tab', 'Tab'],
  ['Backspace', 'BackSpace'],
  ['Escape', 'Escape'],
  ['Delete', 'Delete'],
  ['Home', 'Home'],
  ['End', 'End'],
  ['ArrowLeft', 'Left'],
  ['ArrowRight', 'Right'],
  ['ArrowUp', 'Up'],
  ['ArrowDown', 'Down'],
]);

/** Fields of a DOM keyboard event. */
interface KeyModifiers {
  ctrlKey?: boolean;
  altKey?: boolean;
  metaKey?: boolean;
  modifierAltGraph?: boolean;
}

/** The key to record; null for shortcuts and other keys that don't belong in a playbook. */
export function teachCaptureKey(key: string, held: KeyModifiers = {}): string | null {
  if (held.metaKey) return null;
  const isCharacter = key.length === 1;
  const isSymbolWithAlt = held.altKey && !/[a-z\d]/i.test(key);
  if (isCharacter && (held.modifierAltGraph || isSymbolWithAlt)) return key;
  if (held.ctrlKey || held.altKey) return null;
  return isCharacter || NAMED_KEYS.has(key) ? key : null;
}

export type ComputerKeyInput = { kind: 'clipboard'; text: string } | { kind: 'key'; key: string };

export const computerInputForDomKey = (key: string): ComputerKeyInput =>
  key.length === 1
    ? { kind: 'clipboard', text: key }
    : { kind: 'key', key: NAMED_KEYS.get(key) ?? key };

interface Size {
  width: number;
  height: number;
}
export const DEFAULT_COMPUTER_SCREEN: Size = { width: 1280, height: 800 };
export const BOAT_COMPUTER_SCREEN: Size = { width: 1920, height: 1080 };

export const computerScreenSize = (kind: SandboxKind): Size =>
  kind === 'boat' ? BOAT_COMPUTER_SCREEN : DEFAULT_COMPUTER_SCREEN;

const within = (value: number, size: number) => Math.min(Math.max(Math.round(value), 0), size - 1);

/** Converts a point on the page into a pixel of the computer's screen, which is scaled to fit. */
export function mapTeachPointer(
  point: { x: number; y: number },
  shown: Size & { left: number; top: number },
  screen: Size,
): { x: number; y: number } {
  const width = shown.width || 1;
  const height = shown.height || 1;
  const scale = Math.min(width / screen.width, height / screen.height) || 1;
  const left = shown.left + (width - screen.width * scale) / 2;
  const top = shown.top + (height - screen.height * scale) / 2;
  return {
    x: within((point.x - left) / scale, screen.width),
    y: within((point.y - top) / scale, screen.height),
  };
}
