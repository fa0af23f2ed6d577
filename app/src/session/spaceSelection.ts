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
/** A space for the next start that the record above did not take, with the server it belongs to. */
const ROLLBACK_RECORD = 'wemblet.space_rollback';
/** The space last used in each organization. */
const ORGANIZATIONS_RECORD = 'wemblet.org_spaces';

let selected = '';
/** What the next start will select. */
let stored = '';
/** The server refused the selected space: until that is cleared up, no request names one. */
let isSuspended = false;
let changes = 0;
let selections = 0;
const inTurn = createSerialQueue(Number.POSITIVE_INFINITY);

/** The space that requests are about; null when none is selected. */
export const selectedSpaceId = (): string | null => (isSuspended ? null : selected || null);

/** The selected space as screens show it: one that is in question stays until that is cleared up. */
export const shownSpaceId = (): string | null => selected || null;

const listeners = createListeners();

/** Calls the listener at each change of the selected space, whoever has changed it. */
export const subscribeSelectedSpace = listeners.subscribe;

/** Raised by every change of the selected space, whatever its cause. */
export const spaceSelectionGeneration = (): number => changes;

/** Raised by every `selectSpace`, so that a task can tell that it was overtaken. */
export const spaceSelectionSeq = (): number => selections;

function setSelected(spaceId: string): number {
  const isOther = spaceId !== selected;
  selected = spaceId;
  isSuspended = false;
  changes += 1;
  const change = changes;
  if (isOther) listeners.tell();
  return change;
}

/**
 * Stores what is selected by then, so that overlapping choices end as the last one. The rollback
 * goes after it: a stop in between leaves the old selection, never none.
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
 * What a request can name. Links from outside hold any text, and with one that no request can be
 * sent with, the server could never tell that there is no such space.
 */
const SPACE_ID = /^[\x21-\x7e]{1,200}$/;

/** False when a newer selection came, or the device refused and the old one is back. */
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

/** Selects the space that the server suggests, unless one is selected already. */
export const selectInitialSpace = async (spaceId: string): Promise<boolean> =>
  selectedSpaceId() !== null || selectSpace(spaceId);

/**
 * Selects a space in place of one that is gone, even when the device refuses to store it. False
 * when the next start may select a wrong one.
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

/** Takes over what the device remembers for a server. Fails when it can't be read. */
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

/** Deselects the space for a while that the server has just refused; the device still knows it. */
export function suspendSelectedSpace(): void {
  isSuspended = true;
  changes += 1;
}

/** Selects the suspended space again, unless another one was selected meanwhile. */
export function resumeSuspendedSpace(): void {
  if (isSuspended) setSelected(selected);
}

/** Gives the suspended space up for good, unless another one was selected meanwhile. */
export async function forgetSuspendedSpace(): Promise<void> {
  if (isSuspended) await deselectSpace();
}

/** False when the device still knows the space. */
export function deselectSpace(): Promise<boolean> {
  setSelected('');
  return storeSelection();
}

/** Forgets all about spaces, for another person or server. False, and nothing changed, on a refusal. */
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

/** The space last used in each organization, by the organization's id; never fails. */
export async function loadOrganizationSpaces(): Promise<Record<string, string>> {
  const text = await readStored(ORGANIZATIONS_RECORD).catch(() => null);
  const spaces = Object.entries(parseRecord(text));
  return Object.fromEntries(
    spaces.filter((entry): entry is [string, string] => typeof entry[1] === 'string'),
  );
}

/** Never fails; what the device refuses is not remembered. */
export async function rememberOrganizationSpace(
  organizationId: string,
  spaceId: string,
): Promise<void> {
  await inTurn(async () => {
    const spaces = { ...(await loadOrganizationSpaces()), [organizationId]: spaceId };
    await tryToStore(ORGANIZATIONS_RECORD, JSON.stringify(spaces));
  });
}

/** Empty for a text that holds no object. */
function parseRecord(text: string | null): Record<string, unknown> {
  try {
    const value: unknown = JSON.parse(text || '{}');
    return Array.isArray(value) ? {} : Object(value);
  } catch {
    return {};
  }
}

/**
 * Has the device listen for the selected space, unless server, session or space move meanwhile.
 * Without a session it would stop for good: a device that can't tell goes on as before.
 */
export async function resumeNotifications(): Promise<void> {
  const [change, session, apiBase] = [changes, currentSessionGeneration(), currentApiBase()];
  const token = await snapshotSessionToken();
  const hasMoved =
    changes !== change || currentSessionGeneration() !== session || currentApiBase() !== apiBase;
  const isSettled = isServerKnown() && currentReadySessionGeneration() === session;
  if (token.ok && isSettled && !hasMoved)
    await resumeLiveNotifications(apiBase, token.value, selectedSpaceId() ?? '');
}
