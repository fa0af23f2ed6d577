import { createSerialQueue } from '@wemblix/client/state';
import { t } from '@wemblix/i18n';

import { deleteOrEmpty } from '../platform/deleteOrEmpty';
import { readStored, writeStored } from '../platform/secureStore';
import {
  clearNetworkCache,
  invalidateArtifactCacheSession,
  rememberSignedIn,
  rotateArtifactCacheSession,
  rotatedArtifactCacheToken,
} from './fileNamespace';
import { isServerKnown, settleOnDefaultServer } from './serverAddress';
import { clearSessionCaches, clearUnsentSends, stopLiveNotifications } from './sessionHooks';

// Every change of the token raises the session generation first, and has the ready generation catch
// up when all is done. In between nobody is signed in. Whatever goes on after a wait compares the
// generation that it began with, so that the newest change alone decides.

const TOKEN_RECORD = 'wemblet.session_token';
const SCOPE_RECORD = 'wemblet.integrations-scope';

let generation = 0;
let readyGeneration = 0;
const listeners = new Set<() => void>();

/** Whatever token the device holds does not count: it is being changed, or could not be. */
let isBlank = false;
/** A token in use that the device did not take. */
let unstoredToken: string | undefined;
/** The same where it replaced one that the server takes no more, so that storing it is tried again. */
let unstoredRotation: { generation: number; token: string } | undefined;
/** The device's token as read once in a generation: to decrypt it for each request would hold up others. */
let readToken: { generation: number; value: string } | undefined;
let recovery: Promise<boolean> | undefined;
let admitsSessions = true;
let isScopeStale = false;

/** What is written for a session reaches the device in the order in which it was asked for. */
const inTurn = createSerialQueue(Number.POSITIVE_INFINITY);

export const currentSessionGeneration = (): number => generation;

/** Behind the current generation while the token changes. */
export const currentReadySessionGeneration = (): number => readyGeneration;

/** Calls the listener when a change of the token begins, and when it is complete. */
export function subscribeSessionGeneration(listener: () => void): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

/** While the token changes, a request would go out without one. */
export const sessionReady = (): Promise<void> =>
  new Promise((resolve) => {
    const check = () => {
      if (readyGeneration !== generation) return;
      unsubscribe();
      resolve();
    };
    const unsubscribe = subscribeSessionGeneration(check);
    check();
  });

function publishSessionGeneration() {
  for (const listener of [...listeners]) {
    try {
      listener();
    } catch (error) {
      console.warn('A listener of the session failed', error);
    }
  }
}

function beginChange(): number {
  generation += 1;
  isBlank = true;
  unstoredToken = undefined;
  publishSessionGeneration();
  return generation;
}

/** Does nothing once a newer change has begun. */
function completeChange(
  change: number,
  { token, blank = false }: { token?: string; blank?: boolean } = {},
) {
  if (generation !== change) return;
  isBlank = blank;
  unstoredToken = token;
  readyGeneration = generation;
  publishSessionGeneration();
}

/** Empties at once what the old session left in memory; resolves when its records are gone too. */
function invalidateSessionCaches({ rotating = false } = {}): Promise<unknown> {
  isScopeStale = true;
  if (!rotating) clearUnsentSends();
  clearNetworkCache();
  clearSessionCaches();
  const filesGone = rotating ? undefined : invalidateArtifactCacheSession();
  return inTurn(async () => {
    await filesGone;
    await deleteOrEmpty(SCOPE_RECORD);
  });
}

type TokenSnapshot = { ok: true; value: string } | { ok: false };
const SIGNED_OUT: TokenSnapshot = { ok: true, value: '' };

/** The token of the session, empty when signed out. Not ok when the device could not read it. */
export async function snapshotSessionToken(): Promise<TokenSnapshot> {
  recovery ??= recoverRotatedToken();
  const recovering = recovery;
  if (!(await recovering)) {
    if (recovery === recovering) recovery = undefined;
    return { ok: false };
  }
  // The token may only go to the server that gave it.
  if (isBlank || !isServerKnown()) return SIGNED_OUT;
  if (unstoredToken !== undefined) return { ok: true, value: unstoredToken };
  const change = generation;
  if (readToken?.generation === change) return { ok: true, value: readToken.value };
  try {
    const stored = await readStored(TOKEN_RECORD);
    if (generation !== change || isBlank) return SIGNED_OUT;
    readToken = { generation, value: stored ?? '' };
    return { ok: true, value: readToken.value };
  } catch {
    return { ok: false };
  }
}

export async function loadSessionToken(): Promise<string> {
  const snapshot = await snapshotSessionToken();
  return snapshot.ok ? snapshot.value : '';
}

/**
 * Completes a rotation that the end of the app cut short between its two writes: by then the server
 * may refuse the old token. False when the device could not be read.
 */
async function recoverRotatedToken(): Promise<boolean> {
  if (generation !== 0) return true;
  let successor: string | null;
  try {
    const stored = await readStored(TOKEN_RECORD);
    successor = stored ? await rotatedArtifactCacheToken(stored) : null;
  } catch {
    return generation !== 0;
  }
  if (successor) await storeSuccessor(successor);
  return true;
}

async function storeSuccessor(token: string) {
  try {
    await storeTokenWhile(0, token);
  } catch {
    if (generation !== 0) return;
    unstoredToken = token;
    unstoredRotation = { generation, token };
  }
}

const storeTokenWhile = (change: number, token: string): Promise<void> =>
  inTurn(async () => {
    if (generation === change) await writeStored(TOKEN_RECORD, token);
  });

/** Signs in with a token. Fails when the device does not take it; nobody is signed in then. */
export async function saveSessionToken(token: string): Promise<void> {
  assertAdmitted();
  await storeSession(token);
}

function assertAdmitted() {
  if (!admitsSessions) throw new Error(t('Could not continue'));
}

async function storeSession(token: string) {
  const change = beginChange();
  const cachesGone = invalidateSessionCaches();
  void rememberSignedIn();
  await inTurn(async () => {
    if (!isServerKnown()) await leaveUnknownServer();
    await writeStored(TOKEN_RECORD, token);
  });
  await cachesGone;
  completeChange(change);
}

/** The next start must find the new token with the server that gave it, and never the old token. */
async function leaveUnknownServer() {
  if ((await deleteOrEmpty(TOKEN_RECORD)) && (await settleOnDefaultServer())) return;
  throw new Error(t('Could not save your sign-in on this device. Try again.'));
}

/**
 * While a task changes the server, no sign-in is taken: one that was on its way would leave the old
 * server's token to the new one.
 */
export async function withoutNewSessions<Result>(task: () => Promise<Result>): Promise<Result> {
  admitsSessions = false;
  try {
    return await task();
  } finally {
    admitsSessions = true;
  }
}

/** Signs out. False when the device would not part with the token: the next start finds it again. */
export async function clearSessionToken(): Promise<boolean> {
  const change = beginChange();
  const cachesGone = invalidateSessionCaches();
  const removal = inTurn(() => deleteOrEmpty(TOKEN_RECORD));
  await stopLiveNotifications(true);
  const removed = await removal;
  await cachesGone;
  completeChange(change, { blank: !removed });
  return removed;
}

/** Puts back what a failed change of server had cleared, at least for this run; never fails. */
export async function restoreSessionToken(token = ''): Promise<void> {
  generation += 1;
  const change = generation;
  publishSessionGeneration();
  const cachesGone = invalidateSessionCaches();
  if (token) {
    await storeSession(token).catch(() => completeChange(change + 1, { token }));
  } else {
    await cachesGone;
    completeChange(change);
  }
}

/**
 * Signs in unless the session has changed since the given generation; false then. When the device
 * does not take the token it fails, yet the session lasts for this run.
 */
export async function replaceSessionTokenIfCurrent(
  expected: number,
  token: string,
): Promise<boolean> {
  if (generation !== expected) return false;
  assertAdmitted();
  try {
    await storeSession(token);
    return true;
  } catch (error) {
    if (isServerKnown()) completeChange(expected + 1, { token });
    throw error;
  }
}

/**
 * Exchanges the token for a new one of the same person, who keeps files and unsent messages. False
 * when the session has changed since the given generation. A failure leaves the new token in use.
 */
export async function rotateSessionTokenIfCurrent(
  expected: number,
  previousToken: string,
  token: string,
): Promise<boolean> {
  if (generation !== expected) return false;
  const change = beginChange();
  unstoredRotation = undefined;
  const cachesGone = invalidateSessionCaches({ rotating: true });
  try {
    await storeRotation(change, previousToken, token);
  } catch (error) {
    if (generation === change) unstoredRotation = { generation, token };
    completeChange(change, { token });
    throw error;
  }
  await cachesGone;
  completeChange(change);
  return true;
}

/** In this order: a stop between the two writes is made good by `recoverRotatedToken`. */
async function storeRotation(change: number, previousToken: string, token: string) {
  await rotateArtifactCacheSession(previousToken, token);
  await storeTokenWhile(change, token);
}

/** Tries again to store a rotated token. False when there is none; fails when the device refuses. */
export async function saveRotatedSessionToken(): Promise<boolean> {
  const rotation = unstoredRotation;
  if (rotation?.generation !== generation) return false;
  await storeRotation(rotation.generation, rotation.token, rotation.token);
  if (unstoredRotation !== rotation || generation !== rotation.generation) return false;
  unstoredRotation = undefined;
  unstoredToken = undefined;
  return true;
}

/** The session token in the reply of a sign-in, empty when there is none. */
export function tokenFromAuthResponse(
  { headers }: { headers: Pick<Headers, 'get'> },
  body: unknown,
): string {
  const cookie = /(?:^|,\s*)(?:__Secure-)?better-auth\.session_token=([^;,]*)/;
  const sent = headers.get('set-auth-token') || headers.get('set-cookie')?.match(cookie)?.[1];
  if (sent) {
    try {
      return decodeURIComponent(sent);
    } catch {
      return '';
    }
  }
  const { token, session } = Object(body);
  if (token && typeof token === 'string') return token;
  const nested = Object(session).token;
  return typeof nested === 'string' ? nested : '';
}

/** The server, person and space whose saved data may be shown, as the server confirmed them. */
export interface VerifiedScope {
  apiBase: string;
  userId: string;
  spaceId: string;
  /** The space that was selected then; null when none was. */
  selectionId: string | null;
}

/** Null unless the scope was confirmed for the token in use. */
export async function loadVerifiedIntegrationsScope(): Promise<VerifiedScope | null> {
  const change = generation;
  if (isScopeStale) return null;
  try {
    const session = await snapshotSessionToken();
    const record = await readStored(SCOPE_RECORD);
    if (!session.ok || !session.value || !record || generation !== change || isScopeStale)
      return null;
    const { apiBase, userId, spaceId, selectionId, token } = Object(JSON.parse(record));
    const isWhole =
      [apiBase, userId, spaceId].every((text) => text && typeof text === 'string') &&
      (selectionId === null || typeof selectionId === 'string');
    return isWhole && token === session.value ? { apiBase, userId, spaceId, selectionId } : null;
  } catch {
    return null;
  }
}

/** Keeps a scope that the server confirmed in the given generation; never fails. */
export async function saveVerifiedIntegrationsScope(
  confirmedIn: number,
  scope: VerifiedScope,
): Promise<void> {
  // This first read also completes a recovery, which needs the queue that the step below holds.
  if (!(await snapshotSessionToken()).ok) return;
  await inTurn(async () => {
    const session = await snapshotSessionToken();
    if (!session.ok || !session.value || generation !== confirmedIn) return;
    await writeStored(SCOPE_RECORD, JSON.stringify({ ...scope, token: session.value }));
    if (generation === confirmedIn) isScopeStale = false;
  }).catch(() => {});
}
