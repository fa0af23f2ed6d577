import { type ApiBaseResult, normalizeApiBase } from '@wemblix/client/server';
import { createSerialQueue } from '@wemblix/client/state';
import { t } from '@wemblix/i18n';
import { parseServerHeaders, type ServerHeaders } from '@wemblix/schema/server';

import { readStored } from '../platform/secureStore';
import {
  API_BASE_STORAGE_KEY,
  currentApiBase,
  defaultApiBase,
  isServerKnown,
  publishApiBase,
  storeServer,
} from './serverAddress';
import {
  announcedServer,
  announceServer,
  loadServerHeaders,
  type ServerAccess,
  serverHeaders,
} from './serverHeaders';
import {
  clearSessionToken,
  restoreSessionToken,
  snapshotSessionToken,
  withoutNewSessions,
} from './sessionToken';
import {
  adoptDeletedSpaceFallback,
  clearSpace,
  deselectSpace,
  loadSelectedSpace,
  resumeNotifications,
  selectedSpaceId,
} from './spaceSelection';

// Changing the server takes several writes, and the app can be terminated between any two of them.
// So the first write announces the change together with everything that the new server needs, and
// the last one completes it. A start in between finishes the change first. The old session is
// always deleted before the address changes.

const oneAtATime = createSerialQueue(Number.POSITIVE_INFINITY);
let loading: Promise<boolean> | undefined;

/** Loads the stored server once, for all callers. Resolves to the current address. */
export async function loadApiBase(): Promise<string> {
  loading ??= oneAtATime(findServer);
  const search = loading;
  if (!(await search) && loading === search) loading = undefined;
  return currentApiBase();
}

/**
 * Resolves to false if the stored server can't be read. The default server is used for this run
 * then, without any data stored for the other one. Nothing is deleted, so the next start can retry.
 */
async function findServer(): Promise<boolean> {
  if (isServerKnown()) return true;
  try {
    const next = await announcedServer();
    if (next && !(await finishMove(next))) return false;
    const stored = await readStored(API_BASE_STORAGE_KEY);
    const address = normalizeApiBase(stored || defaultApiBase());
    if (!address.ok) return false;
    await loadServerHeaders(address.url);
    await loadSelectedSpace(address.url).catch(() => {});
    publishApiBase(address.url);
    return true;
  } catch {
    return false;
  }
}

const finishMove = async (next: ServerAccess): Promise<boolean> =>
  (await clearSessionToken()) && (await clearSpace()) && storeServer(next);

export async function saveApiBase(
  text: string,
  headers: ServerHeaders = {},
): Promise<ApiBaseResult> {
  const address = normalizeApiBase(text);
  if (!address.ok) return address;
  const isPlain = Object.keys(headers).length === 0;
  if (isPlain && address.url === defaultApiBase()) return resetApiBase();
  const failure = t('Could not save the server URL');
  if (!parseServerHeaders(headers)) return { ok: false, error: failure };
  return moveInTurn({ apiBase: address.url, headers }, failure);
}

export const resetApiBase = (): Promise<ApiBaseResult> =>
  moveInTurn(
    { apiBase: defaultApiBase(), headers: {} },
    t('Could not clear the custom server URL'),
  );

const moveInTurn = (next: ServerAccess, failure: string): Promise<ApiBaseResult> =>
  oneAtATime(async () => {
    const error = await withoutNewSessions(() => moveTo(next, failure));
    if (error) return { ok: false, error };
    publishApiBase(next.apiBase);
    return { ok: true, url: next.apiBase };
  });

/**
 * Resolves to null on success. Otherwise the previous state is restored, and the result is a
 * localized error message.
 */
async function moveTo(next: ServerAccess, failure: string): Promise<string | null> {
  const from = { apiBase: currentApiBase(), headers: serverHeaders(currentApiBase()) };
  const hadServer = isServerKnown();
  if (hadServer && next.apiBase === from.apiBase) return (await storeServer(next)) ? null : failure;

  const notCleared = t('Could not clear the previous server session');
  const [session, spaceId] = [await snapshotSessionToken(), selectedSpaceId()];
  if (!session.ok || !(await announceServer(from, next))) return notCleared;
  const cleared = await clearCredentialsForEndpointChange();
  if (cleared && (await storeServer(next))) {
    await clearSpace();
    return null;
  }
  // Without a known server there is nothing to restore: the next start completes the change.
  if (hadServer) {
    await restoreCredentials(session.value, spaceId);
    await storeServer(from);
  }
  return cleared ? failure : notCleared;
}

async function clearCredentialsForEndpointChange(): Promise<boolean> {
  const tokenGone = await clearSessionToken();
  const spaceGone = await deselectSpace();
  return tokenGone && spaceGone;
}

async function restoreCredentials(token: string, spaceId: string | null) {
  if (token) await restoreSessionToken(token);
  if (spaceId) await adoptDeletedSpaceFallback(spaceId);
  else if (token) void resumeNotifications();
}
