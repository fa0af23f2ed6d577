// A server decides who controls a screen, and watches it during a takeover.
import { isRecord } from '../../src/state/fields';
import { bytesOfBase64 } from '../../src/text';

export interface ScreenLease {
  ownerId: string;
  /** Higher for newer leases. */
  fence: number;
}

export const screenLeaseId = (ownerId: string, fence: number): string => `${ownerId}:${fence}`;

export function parseScreenLeaseId(id: string): ScreenLease {
  const colon = id.lastIndexOf(':');
  const fence = Number(id.slice(colon + 1));
  return colon > 0 && Number.isInteger(fence) && fence >= 0
    ? { ownerId: id.slice(0, colon), fence }
    : { ownerId: id, fence: 0 };
}

export function canTakeScreenLease(current: string, candidate: string): boolean {
  if (!candidate) return false;
  if (!current || current === candidate) return true;
  return parseScreenLeaseId(candidate).fence > parseScreenLeaseId(current).fence;
}

export function canReleaseScreenLease(current: string, releasing: string): boolean {
  if (!current || !releasing || current === releasing) return true;
  const held = parseScreenLeaseId(current);
  const given = parseScreenLeaseId(releasing);
  return given.ownerId === held.ownerId && given.fence >= held.fence;
}

/** How a run continues after a takeover. */
export const TAKEOVER_CHECKPOINTS = [
  'takeover',
  'takeover-skipped',
  'takeover-unconfirmed',
] as const;
export type TakeoverCheckpoint = (typeof TAKEOVER_CHECKPOINTS)[number];

export const takeoverCheckpointOf = (value: unknown): TakeoverCheckpoint | null =>
  TAKEOVER_CHECKPOINTS.find((checkpoint) => checkpoint === value) ?? null;

export function takeoverCheckpointForRelease(
  reason: string | null | undefined,
): TakeoverCheckpoint {
  if (reason === 'skipped') return 'takeover-skipped';
  return reason === 'expired' || reason === 'changed' ? 'takeover-unconfirmed' : 'takeover';
}

export const TAKEOVER_WATCH_INTERVAL_MS = 60_000;
export const TAKEOVER_WATCH_RESUME_LIMIT = 3;
export const TAKEOVER_THUMB_COLUMNS = 24;
export const TAKEOVER_THUMB_ROWS = 15;

/** The largest difference of a thumbnail cell that doesn't count as a change. */
const CELL_TOLERANCE = 12;
const CHANGED_CELLS = 10;

/** Identifies what a screen shows. At least one of the fields is set. */
export interface TakeoverScreenMark {
  page?: string;
  /** A low-resolution grayscale image with one byte per cell, in base64. */
  thumb?: string;
}

const filledText = (value: unknown) =>
  typeof value === 'string' && value !== '' ? value : undefined;

export function parseTakeoverScreenMark(value: unknown): TakeoverScreenMark | null {
  if (!isRecord(value)) return null;
  const page = filledText(value.page);
  const thumb = filledText(value.thumb);
  if (!page && !thumb) return null;
  return { ...(page && { page }), ...(thumb && { thumb }) };
}

function cellsOf(thumb: string | undefined): Uint8Array | undefined {
  if (!thumb) return undefined;
  try {
    const cells = bytesOfBase64(thumb);
    return cells.length === TAKEOVER_THUMB_COLUMNS * TAKEOVER_THUMB_ROWS ? cells : undefined;
  } catch {
    return undefined;
  }
}

/** Whether the screen has changed during a takeover. */
export function takeoverScreenChange(
  before: TakeoverScreenMark,
  after: TakeoverScreenMark,
): 'changed' | 'unchanged' | 'unknown' {
  if (before.page && after.page) return before.page === after.page ? 'unchanged' : 'changed';
  const old = cellsOf(before.thumb);
  const current = cellsOf(after.thumb);
  if (!old || !current) return 'unknown';
  const changed = old.filter((cell, at) => Math.abs(cell - current[at]!) > CELL_TOLERANCE);
  return changed.length >= CHANGED_CELLS ? 'changed' : 'unchanged';
}
