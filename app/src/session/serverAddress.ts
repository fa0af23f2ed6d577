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

/** The record of a server of one's own; without it the app belongs to the default one. */
export const API_BASE_STORAGE_KEY = 'wemblet.api_base';

const API_PROBE_TIMEOUT_MS = 8000;
const MAX_API_PROBE_RESPONSE_BYTES = 65_536;

export function defaultApiBase(): string {
  const address = normalizeApiBase(DEFAULT_API);
  return address.ok ? address.url : LOCAL_API;
}

export const usesCustomApiBase = (address: string, standard = defaultApiBase()): boolean =>
  address !== standard;

// An object, so that listeners also hear of an address that stays while its headers change.
const published = createObservableStore<{ apiBase?: string }>({});

/** The server that every request goes to. */
export const currentApiBase = (): string => published.getSnapshot().apiBase ?? defaultApiBase();

/**
 * False until the device has told which server it belongs to, and for good where it can't tell.
 * The default server then answers, and must see nothing that was meant for another one.
 */
export const isServerKnown = (): boolean => published.getSnapshot().apiBase !== undefined;

/** Calls the listener each time an address is published, until the returned function is called. */
export const subscribeApiBase = published.subscribe;

export function publishApiBase(apiBase: string): void {
  if (isServerKnown() && currentApiBase() !== apiBase) clearUnsentSends();
  published.set({ apiBase });
}

/** Makes a server the one that the next start finds. False when the device refused a part of it. */
export async function storeServer({ apiBase, headers }: ServerAccess): Promise<boolean> {
  const stored = usesCustomApiBase(apiBase)
    ? await tryToStore(API_BASE_STORAGE_KEY, apiBase)
    : await deleteOrEmpty(API_BASE_STORAGE_KEY);
  return stored && saveServerHeaders(apiBase, headers);
}

/** For a device that could not tell its server: the default one is it from now on. */
export async function settleOnDefaultServer(): Promise<boolean> {
  const settled = await storeServer({ apiBase: defaultApiBase(), headers: {} });
  if (settled) publishApiBase(defaultApiBase());
  return settled;
}

/** Whether a Wemblix server answers at a typed address, asked with the headers typed beside it. */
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
      // A redirect would carry the access key of a gateway to another server.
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
