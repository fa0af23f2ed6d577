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
import { adoptDefaultServer, isServerKnown } from './serverAddress';
import { clearSessionCaches, clearUnsentSends, stopLiveNotifications } from './sessionHooks';

// Every change of the token increments `generation` first, and sets `readyGeneration` to it when it
// completes. In between, there is no token. Asynchronous code compares the generation with the
// one it started in, so that only the latest change takes effect.
//
// A rotation gives the same user a new token, for example after changing the password. Requests,
// streams and calls belong to a token and are never continued with another. What users see and type
// belongs to them: cached data is identified by `userGeneration`, which a rotation doesn't change.
// Reading the token waits for the new one, since "no token" would look like a sign-out.

const TOKEN_RECORD = 'wemblet.session_token';
const SCOPE_RECORD = 'wemblet.integrations-scope';
/** See `returnRecord`. */
export const RETURN_RECORD = 'wemblet.return';

let generation = 0;
let readyGeneration = 0;
let userGeneration = 0;
const listeners = new Set<() => void>();

/** Ignore the stored token: it is being changed, or could not be changed. */
let isBlank = false;
/** The current token, if it could not be stored. */
let unstoredToken: string | undefined;
/**
 * The same after a rotation: the server rejects the stored token, so storing the new one is
 * retried.
 */
let unstoredRotation: { generation: number; token: string } | undefined;
let recovery: Promise<boolean> | undefined;
let admitsSessions = true;
let isScopeStale = false;

const inTurn = createSerialQueue(Number.POSITIVE_INFINITY);

export const currentSessionGeneration = (): number => generation;

/** Less than the current generation while the token is being changed. */
export const currentReadySessionGeneration = (): number => readyGeneration;

/** The generation in which the current user signed in. */
export const currentUserGeneration = (): number => userGeneration;

/** Notifies the listener when a change of the token starts and when it completes. */
export function subscribeSessionGeneration(listener: () => void): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

/** Notifies the listener when a new token of the same user can be used. */
export const subscribeSessionRotation = (listener: () => void): (() => void) =>
  subscribeSessionGeneration(() => {
    if (readyGeneration === generation && userGeneration !== generation) listener();
  });

/**
 * Resolves when no change of the token is in progress: until then, requests would have no token.
 */
export const sessionReady = (): Promise<void> => sessionUntil(() => readyGeneration === generation);

/** Also false once another change has replaced the rotation. */
const isRotating = () => readyGeneration !== generation && userGeneration !== generation;

const sessionUntil = (isReached: () => boolean): Promise<void> =>
  new Promise((resolve) => {
    const check = () => {
      if (!isReached()) return;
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

function beginChange({ isRotation = false } = {}): number {
  generation += 1;
  if (!isRotation) userGeneration = generation;
  isBlank = true;
  unstoredToken = undefined;
  publishSessionGeneration();
  return generation;
}

/** Ignored if a newer change has started. */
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

/** Clears the old session's data in memory at once. Resolves when its records are deleted too. */
function invalidateSessionCaches({ isRotation = false } = {}): Promise<unknown> {
  isScopeStale = true;
  if (!isRotation) clearUnsentSends();
  clearNetworkCache();
  clearSessionCaches({ isRotation });
  const filesGone = isRotation ? undefined : invalidateArtifactCacheSession();
  return inTurn(async () => {
    await filesGone;
    await deleteOrEmpty(SCOPE_RECORD);
    if (!isRotation) await deleteOrEmpty(RETURN_RECORD);
  });
}

type TokenSnapshot = { ok: true; value: string } | { ok: false };
const SIGNED_OUT: TokenSnapshot = { ok: true, value: '' };

/** Reads the session token, which is empty when signed out. `ok` is false if it can't be read. */
export async function snapshotSessionToken(): Promise<TokenSnapshot> {
  if (isRotating()) await sessionUntil(() => !isRotating());
  recovery ??= recoverRotatedToken();
  const recovering = recovery;
  if (!(await recovering)) {
    if (recovery === recovering) recovery = undefined;
    return { ok: false };
  }
  // The token must only be sent to the server that issued it.
  if (isBlank || !isServerKnown()) return SIGNED_OUT;
  if (unstoredToken !== undefined) return { ok: true, value: unstoredToken };
  const change = generation;
  try {
    const stored = await readStored(TOKEN_RECORD);
    return generation !== change || isBlank ? SIGNED_OUT : { ok: true, value: stored ?? '' };
  } catch {
    return { ok: false };
  }
}

export async function loadSessionToken(): Promise<string> {
  const snapshot = await snapshotSessionToken();
  return snapshot.ok ? snapshot.value : '';
}

/**
 * Completes a rotation if the app was terminated between its two writes: the server may already
 * reject the old token. Resolves to false if the device can't be read.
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

/** Signs in with a token. Rejects if it can't be stored, which leaves the app signed out. */
export async function saveSessionToken(token: string): Promise<void> {
  assertAdmitted();
  const change = generation + 1;
  try {
    await storeSession(token);
  } catch (error) {
    completeChange(change, { blank: true });
    throw error;
  }
}

function assertAdmitted() {
  if (!admitsSessions) throw new Error(t('Could not continue'));
}

async function storeSession(token: string) {
  // The stored server may become readable meanwhile, but another one has issued the token.
  const hasServer = isServerKnown();
  const change = beginChange();
  const cachesGone = invalidateSessionCaches();
  void rememberSignedIn();
  await inTurn(async () => {
    if (!hasServer) await leaveUnknownServer();
    await writeStored(TOKEN_RECORD, token);
  });
  await cachesGone;
  completeChange(change);
}

/** The next start must find the new token together with its server, and never the old token. */
async function leaveUnknownServer() {
  if ((await deleteOrEmpty(TOKEN_RECORD)) && (await adoptDefaultServer())) return;
  throw new Error(t('Could not save your sign-in on this device. Try again.'));
}

/**
 * Rejects sign-ins while a task changes the server: a pending one would otherwise store the old
 * server's token for the new one.
 */
export async function withoutNewSessions<Result>(task: () => Promise<Result>): Promise<Result> {
  admitsSessions = false;
  try {
    return await task();
  } finally {
    admitsSessions = true;
  }
}

/** Signs out. Resolves to false if the token can't be deleted: the next start will use it again. */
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

/** Restores the session after a failed server change, at least for this run. Never rejects. */
export async function restoreSessionToken(token = ''): Promise<void> {
  generation += 1;
  userGeneration = generation;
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
 * Signs in, unless the session has changed since the expected generation; resolves to false then.
 * Rejects if the token can't be stored, but uses it for this run.
 */
export async function replaceSessionTokenIfCurrent(
  expected: number,
  token: string,
): Promise<boolean> {
  if (generation !== expected) return false;
  assertAdmitted();
  const hasServer = isServerKnown();
  try {
    await storeSession(token);
    return true;
  } catch (error) {
    completeChange(expected + 1, hasServer ? { token } : { blank: true });
    throw error;
  }
}

/**
 * Replaces the token with a new one of the same user, whose files and unsent messages are kept.
 * Resolves to false if the session has changed since the expected generation. If it rejects, the
 * new token is still used for this run.
 */
export async function rotateSessionTokenIfCurrent(
  expected: number,
  previousToken: string,
  token: string,
): Promise<boolean> {
  if (generation !== expected) return false;
  const change = beginChange({ isRotation: true });
  unstoredRotation = undefined;
  const cachesGone = invalidateSessionCaches({ isRotation: true });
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

/** The order matters: `recoverRotatedToken` completes an interruption between the two writes. */
async function storeRotation(change: number, previousToken: string, token: string) {
  await rotateArtifactCacheSession(previousToken, token);
  await storeTokenWhile(change, token);
}

/**
 * Retries storing a rotated token. Resolves to false if there is none, rejects if the write fails.
 */
export async function saveRotatedSessionToken(): Promise<boolean> {
  const rotation = unstoredRotation;
  if (rotation?.generation !== generation) return false;
  await storeRotation(rotation.generation, rotation.token, rotation.token);
  if (unstoredRotation !== rotation || generation !== rotation.generation) return false;
  unstoredRotation = undefined;
  unstoredToken = undefined;
  return true;
}

/** Extracts the session token from the response of a sign-in; empty if there is none. */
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

/** Server, user and space whose cached data may be shown, as confirmed by the server. */
export interface VerifiedScope {
  apiBase: string;
  userId: string;
  spaceId: string;
  /** The space selected at that time, or null. */
  selectionId: string | null;
}

/** Resolves to null unless the scope was confirmed for the current token. */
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

/** Stores a scope that the server confirmed in the given generation. Never rejects. */
export async function saveVerifiedIntegrationsScope(
  confirmedIn: number,
  scope: VerifiedScope,
): Promise<void> {
  // Also waits for a pending recovery or rotation, which would deadlock within the queue below.
  if (!(await snapshotSessionToken()).ok) return;
  await inTurn(async () => {
    if (generation !== confirmedIn) return;
    const session = await snapshotSessionToken();
    if (!session.ok || !session.value || generation !== confirmedIn) return;
    await writeStored(SCOPE_RECORD, JSON.stringify({ ...scope, token: session.value }));
    if (generation === confirmedIn) isScopeStale = false;
  }).catch(() => {});
}
