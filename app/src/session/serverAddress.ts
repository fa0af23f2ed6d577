import {
  type ApiBaseResult,
  cancelResponseBody,
  LOCAL_API,
  normalizeApiBase,
  readBoundedJsonResponse,
  requestDeadline,
} from '@wemblix/client/server';
import { createObservableStore } from '@wemblix/client/state';
import { t } from '@wemblix/i18n';
import type { ServerHeaders } from '@wemblix/schema/server';

import { deleteOrEmpty } from '../platform/deleteOrEmpty';
import { networkFetch } from '../platform/networkFetch';
import { DEFAULT_API } from './defaultAddress';
import { type ServerAccess, saveServerHeaders } from './serverHeaders';
import { clearUnsentSends } from './sessionHooks';
import { tryToStore } from './tryToStore';

/** Record of a custom server; missing if the app uses the default one. */
export const API_BASE_STORAGE_KEY = 'wemblet.api_base';

const API_PROBE_TIMEOUT_MS = 8000;
const MAX_API_PROBE_RESPONSE_BYTES = 65_536;

export function defaultApiBase(): string {
  const address = normalizeApiBase(DEFAULT_API);
  return address.ok ? address.url : LOCAL_API;
}

export const usesCustomApiBase = (address: string, standard = defaultApiBase()): boolean =>
  address !== standard;

// An object, so that subscribers are also notified when only the headers change.
const published = createObservableStore<{ apiBase?: string }>({});

/** The server that all requests are sent to. */
export const currentApiBase = (): string => published.getSnapshot().apiBase ?? defaultApiBase();

/**
 * False until the stored server is loaded, and permanently if it can't be read. Requests then go to
 * the default server, which must not receive data of another one.
 */
export const isServerKnown = (): boolean => published.getSnapshot().apiBase !== undefined;

/** Subscribes to published addresses. Returns the unsubscribe function. */
export const subscribeApiBase = published.subscribe;

export function publishApiBase(apiBase: string): void {
  if (isServerKnown() && currentApiBase() !== apiBase) clearUnsentSends();
  published.set({ apiBase });
}

/** Stores the server for the next start. Resolves to false if any write fails. */
export async function storeServer({ apiBase, headers }: ServerAccess): Promise<boolean> {
  const stored = usesCustomApiBase(apiBase)
    ? await tryToStore(API_BASE_STORAGE_KEY, apiBase)
    : await deleteOrEmpty(API_BASE_STORAGE_KEY);
  return stored && saveServerHeaders(apiBase, headers);
}

/** Switches to the default server if the stored one can't be read. */
export async function adoptDefaultServer(): Promise<boolean> {
  const isStored = await storeServer({ apiBase: defaultApiBase(), headers: {} });
  if (isStored) publishApiBase(defaultApiBase());
  return isStored;
}

/** Checks whether a Wemblix server responds at an address, using the given custom headers. */
export async function probeApiBase(
  text: string,
  send: typeof networkFetch = networkFetch,
  customHeaders: ServerHeaders = {},
): Promise<ApiBaseResult> {
  const address = normalizeApiBase(text);
  if (!address.ok) return address;

  const headers = new Headers(customHeaders);
  headers.set('content-type', 'application/json');
  headers.set('origin', 'wemblet://');
  const deadline = requestDeadline(API_PROBE_TIMEOUT_MS, 'Request timed out');
  const { signal } = deadline;
  try {
    const response = await send(`${address.url}/rpc/health`, {
      method: 'POST',
      headers,
      body: '{"json":{}}',
      // Following a redirect would send a gateway's access key to another server.
      redirect: Object.keys(customHeaders).length ? 'error' : 'follow',
      signal,
    });
    if (response.ok && (await reportsHealth(response, signal))) return address;
    void cancelResponseBody(response);
    return { ok: false, error: t('That URL did not look like a Wemblix server') };
  } catch {
    return { ok: false, error: t('Could not reach that server') };
  } finally {
    deadline.dispose();
  }
}

async function reportsHealth(response: Response, signal: AbortSignal): Promise<boolean> {
  try {
    const body = await readBoundedJsonResponse(response, MAX_API_PROBE_RESPONSE_BYTES, signal);
    const { error, json } = Object(body);
    return !error && Object(json).ok === true;
  } catch (error) {
    if (error instanceof SyntaxError) return false;
    throw error;
  }
}
