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

// A move to another server takes many writes, and the phone may end the app before any of them. So
// the first one announces the move, together with all that the new server needs, and the last one
// ends it. Whoever starts in between finishes the move before anything else: the app belongs to the
// old server or to the new one. The old session always goes before the address does.

const oneAtATime = createSerialQueue(Number.POSITIVE_INFINITY);
let loading: Promise<boolean> | undefined;

/** Finds the server that the device belongs to, once for all who ask; gives the address in use. */
export async function loadApiBase(): Promise<string> {
  loading ??= oneAtATime(findServer);
  const search = loading;
  if (!(await search) && loading === search) loading = undefined;
  return currentApiBase();
}

/**
 * False when the device can't tell its server. The default one answers then, but nothing that was
 * stored for the unknown one is used, and nothing deleted: the next start may read it again.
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

/** Points the app at another server, or at the same one with other headers. */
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

/** Points the app at the default server. */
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

/** Null when all is stored. Else everything is as before, and the text tells what went wrong. */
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
  // An unknown server is none to return to: the next start goes on to the new one.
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
