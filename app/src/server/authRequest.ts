import {
  authResponseErrorText,
  readResponseWithin,
  requestDeadline,
  withAbort,
} from '@wemblix/client/server';
import { getActiveUiLocale, t } from '@wemblix/i18n';
import { UI_LOCALE_HEADER } from '@wemblix/schema/server';

import { captureUser } from '../session/requestScope';
import { currentApiBase } from '../session/serverAddress';
import { fetchServer } from '../session/serverHeaders';
import { requestFailure } from './procedureCall';
import { authHeaders, type RequestHeaders } from './requestContext';

const REQUEST_TIMEOUT_MS = 8000;
export const MAX_MOBILE_AUTH_RESPONSE_BYTES = 262_144;

export interface JsonReply {
  response: Response;
  body: unknown;
  /** The body was invalid JSON and has been replaced by `unreadable`. */
  invalidJson?: true;
  /** Invalid and not empty: the response probably comes from a gateway or captive portal. */
  isForeign?: boolean;
}

/**
 * Sends a request outside of RPC and parses the JSON response, whatever its status. Rejects if the
 * body is invalid JSON, unless `unreadable` is given to replace it.
 */
export async function fetchMobileJson(
  url: string,
  init: RequestInit,
  unreadable?: unknown,
): Promise<JsonReply> {
  const { signal, dispose } = requestDeadline(REQUEST_TIMEOUT_MS, 'Request timed out');
  try {
    const request = fetchServer(url, { ...init, signal }, currentApiBase());
    const response = await withAbort(request, signal, 'Request timed out');
    const limit = { maxBytes: MAX_MOBILE_AUTH_RESPONSE_BYTES, signal };
    const text = new TextDecoder().decode(await readResponseWithin(response, limit));
    try {
      return { response, body: JSON.parse(text) };
    } catch (error) {
      if (unreadable === undefined) throw error;
      return { response, body: unreadable, invalidJson: true, isForeign: text.trim() !== '' };
    }
  } catch (error) {
    throw requestFailure(error, signal);
  } finally {
    dispose();
  }
}

export const authUrl = (endpoint: string): string => `${currentApiBase()}/api/auth/${endpoint}`;

/** Sends a request to the auth endpoints of a server: a POST if there is a body, otherwise a GET. */
export function askAuthServer(
  { apiBase }: { apiBase: string },
  endpoint: string,
  headers: RequestHeaders,
  body?: object,
): Promise<JsonReply> {
  const common = { origin: 'wemblet://', ...headers };
  return fetchMobileJson(
    `${apiBase}/api/auth/${endpoint}`,
    body
      ? {
          method: 'POST',
          headers: { 'content-type': 'application/json', ...common },
          body: JSON.stringify(body),
        }
      : { headers: common },
    {},
  );
}

const post = (endpoint: string, headers: RequestHeaders, body: object): Promise<JsonReply> =>
  askAuthServer({ apiBase: currentApiBase() }, endpoint, headers, body);

/** Sends an unauthenticated request. The caller checks the status. */
export function postPublicly(endpoint: string, body: object): Promise<JsonReply> {
  const locale = getActiveUiLocale();
  return post(endpoint, { 'accept-language': locale, [UI_LOCALE_HEADER]: locale }, body);
}

/**
 * Rejects unless the server accepts; `failure` is the error text if the response has none. Nothing is
 * sent if `isCurrent` returns false: the body may contain a password, and the user may have changed the
 * server.
 */
export async function postSignedIn(
  endpoint: string,
  body: object,
  failure?: string,
  isCurrent = captureUser(),
): Promise<JsonReply> {
  const headers = await authHeaders();
  if (!isCurrent()) throw new Error(failure ?? t('Could not continue'));
  return accepted(await post(endpoint, headers, body), failure);
}

/** Returns the response if the server accepted the request, otherwise throws like `postSignedIn`. */
export function accepted(reply: JsonReply, failure?: string): JsonReply {
  if (!isAccepted(reply)) throw new Error(refusalText(reply, failure));
  return reply;
}

export const isAccepted = ({ response, isForeign }: JsonReply): boolean =>
  response.ok && !isForeign;

export const refusalText = (
  { response, body, invalidJson }: JsonReply,
  fallback?: string,
): string => authResponseErrorText(response.status, body, invalidJson, fallback);
