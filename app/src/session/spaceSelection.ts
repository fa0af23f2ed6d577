import { createListeners, createSerialQueue } from '@wemblix/client/state';

import { deleteOrEmpty } from '../platform/deleteOrEmpty';
import { readStored } from '../platform/secureStore';
import { currentApiBase, isServerKnown } from './serverAddress';
import { resumeLiveNotifications } from './sessionHooks';
import {
  currentReadySessionGeneration,
  currentSessionGeneration,
  snapshotSessionToken,
} from './sessionToken';
import { tryToStore } from './tryToStore';

const SPACE_RECORD = 'wemblet.space_id';
/** Space and server for the next start, written if the record above can't be changed. */
const ROLLBACK_RECORD = 'wemblet.space_rollback';
const ORGANIZATIONS_RECORD = 'wemblet.org_spaces';

let selected = '';
/** The space that the next start will select. */
let stored = '';
/** The server has rejected the selected space, so requests don't include it for now. */
let isSuspended = false;
let changes = 0;
let selections = 0;
const inTurn = createSerialQueue(Number.POSITIVE_INFINITY);

/** The space to send with requests; null if none is selected. */
export const selectedSpaceId = (): string | null => (isSuspended ? null : selected || null);

/** The selected space for display; stays the same while it is suspended. */
export const shownSpaceId = (): string | null => selected || null;

const listeners = createListeners();

/** Subscribes to changes of the selected space. Returns the unsubscribe function. */
export const subscribeSelectedSpace = listeners.subscribe;

/** Incremented by every change of the selected space. */
export const spaceSelectionGeneration = (): number => changes;

/** Incremented by every `selectSpace`, so that a task can detect a newer selection. */
export const spaceSelectionSeq = (): number => selections;

function setSelected(spaceId: string): number {
  const isOther = spaceId !== selected;
  selected = spaceId;
  isSuspended = false;
  changes += 1;
  const change = changes;
  if (isOther) listeners.notify();
  return change;
}

/**
 * Stores the latest selection, so that overlapping calls end with the last one. Deletes the
 * rollback afterwards: a crash in between leaves the old selection, never none.
 */
const storeSelection = (): Promise<boolean> =>
  inTurn(async () => {
    const spaceId = selected;
    const written = spaceId
      ? await tryToStore(SPACE_RECORD, spaceId)
      : await deleteOrEmpty(SPACE_RECORD);
    if (!written || !(await deleteOrEmpty(ROLLBACK_RECORD))) return false;
    stored = spaceId;
    return true;
  });

/**
 * Characters allowed in a request header. Links can contain any text, and the server could never
 * reject an id that can't be sent.
 */
const SPACE_ID = /^[\x21-\x7e]{1,200}$/;

/**
 * Resolves to false if a newer selection was made, or if the write failed and the old one is
 * restored.
 */
export async function selectSpace(spaceId: string): Promise<boolean> {
  if (!SPACE_ID.test(spaceId)) return false;
  selections += 1;
  const change = setSelected(spaceId);
  const isStored = await storeSelection();
  if (changes !== change) return false;
  if (!isStored) {
    setSelected(stored);
    await storeSelection();
  }
  void resumeNotifications();
  return isStored;
}

/** Selects the space that the server suggests, unless one is already selected. */
export const selectInitialSpace = async (spaceId: string): Promise<boolean> =>
  selectedSpaceId() !== null || selectSpace(spaceId);

/**
 * Selects a space in place of a deleted one, even if it can't be stored. Resolves to false if the
 * next start may select a wrong space.
 */
export async function adoptDeletedSpaceFallback(spaceId: string): Promise<boolean> {
  setSelected(spaceId);
  const isSafe = (await storeSelection()) || (await storeRollback());
  void resumeNotifications();
  return isSafe;
}

const storeRollback = (): Promise<boolean> =>
  inTurn(async () => {
    const rollback = { apiBase: currentApiBase(), spaceId: selected };
    const written = await tryToStore(ROLLBACK_RECORD, JSON.stringify(rollback));
    const forgotten = await deleteOrEmpty(SPACE_RECORD);
    if (!written) return forgotten && deleteOrEmpty(ROLLBACK_RECORD);
    stored = rollback.spaceId;
    return true;
  });

/** Loads the stored selection for a server. Rejects if it can't be read. */
export async function loadSelectedSpace(apiBase: string): Promise<void> {
  stored = (await readStored(SPACE_RECORD)) ?? '';
  setSelected(stored);
  await recoverSpaceRollback(apiBase);
}

async function recoverSpaceRollback(apiBase: string) {
  const rollback = await readStored(ROLLBACK_RECORD);
  if (!rollback) return;
  const record = parseRecord(rollback);
  if (record.apiBase === apiBase && record.spaceId && typeof record.spaceId === 'string') {
    stored = record.spaceId;
    setSelected(stored);
    await storeSelection();
  } else {
    await deleteOrEmpty(ROLLBACK_RECORD);
  }
}

/** Stops using a space that the server has rejected, without changing what is stored. */
export function suspendSelectedSpace(): void {
  isSuspended = true;
  changes += 1;
}

/** Uses the suspended space again, unless another one has been selected. */
export function resumeSuspendedSpace(): void {
  if (isSuspended) setSelected(selected);
}

/** Deselects the suspended space, unless another one has been selected. */
export async function forgetSuspendedSpace(): Promise<void> {
  if (isSuspended) await deselectSpace();
}

/** Resolves to false if the space is still stored. */
export function deselectSpace(): Promise<boolean> {
  setSelected('');
  return storeSelection();
}

/**
 * Deletes all selections, for another user or server. Resolves to false, without any change, on
 * error.
 */
export const clearSpace = (): Promise<boolean> =>
  inTurn(async () => {
    const organizations = await deleteOrEmpty(ORGANIZATIONS_RECORD);
    const space = await deleteOrEmpty(SPACE_RECORD);
    const rollback = await deleteOrEmpty(ROLLBACK_RECORD);
    if (!organizations || !space || !rollback) return false;
    stored = '';
    setSelected('');
    return true;
  });

/** Resolves to the last selected space by organization id. Never rejects. */
export async function loadOrganizationSpaces(): Promise<Record<string, string>> {
  const text = await readStored(ORGANIZATIONS_RECORD).catch(() => null);
  const spaces = Object.entries(parseRecord(text));
  return Object.fromEntries(
    spaces.filter((entry): entry is [string, string] => typeof entry[1] === 'string'),
  );
}

/** Never rejects; write errors are ignored. */
export async function rememberOrganizationSpace(
  organizationId: string,
  spaceId: string,
): Promise<void> {
  await inTurn(async () => {
    const spaces = { ...(await loadOrganizationSpaces()), [organizationId]: spaceId };
    await tryToStore(ORGANIZATIONS_RECORD, JSON.stringify(spaces));
  });
}

/** Returns an empty object for invalid JSON. */
function parseRecord(text: string | null): Record<string, unknown> {
  try {
    const value: unknown = JSON.parse(text || '{}');
    return Array.isArray(value) ? {} : Object(value);
  } catch {
    return {};
  }
}

/**
 * Opens the notification connection for the selected space, unless the server, session or space
 * changes meanwhile. Does nothing if the session can't be read: resuming without a token would close
 * the connection for good.
 */
export async function resumeNotifications(): Promise<void> {
  const [change, session, apiBase] = [changes, currentSessionGeneration(), currentApiBase()];
  const token = await snapshotSessionToken();
  const hasChanged =
    changes !== change || currentSessionGeneration() !== session || currentApiBase() !== apiBase;
  const isReady = isServerKnown() && currentReadySessionGeneration() === session;
  if (token.ok && isReady && !hasChanged)
    await resumeLiveNotifications(apiBase, token.value, selectedSpaceId() ?? '');
}
