import { isLocalhostOrLoopbackIp, isPrivateNetworkHost } from '@wemblix/schema/shared';

import { abortableDelay, cancelResponseBody, isRetryableError } from '../server';
import { serverNow } from '../state';
import { SCREEN_PAGE_STATES, type ScreenPageState } from './screenReconnect';

// The desktop of a computer is a web page. Its URL contains a short-lived secret that gives access
// to the computer, so it must not appear in logs, reports or files.

/** Attempts to get the screen URL of a computer that was just opened and may not have one yet. */
export const SCREEN_URL_OPEN_ATTEMPTS = 5;
export const SCREEN_URL_RETRY_DELAY_MS = 400;
/** The age at which a screen URL is renewed. */
export const SCREEN_URL_RENEW_MS = 3_000_000;
/** The age of a URL with an expiry time is counted from this long before it expires. */
export const SCREEN_URL_RENEW_LEAD_MS = 3_600_000;
/** A working page is replaced by one with a newer URL only this shortly before it expires. */
export const SCREEN_URL_REPLACE_WINDOW_MS = 900_000;

const SCREEN_PAGES = '/novnc/session/';
/** Captures the kind of stream, the secret with its expiry time, and the rest of the path. */
const CAPABILITY_PATH = /^\/novnc\/session\/(view|control)\/([^/]+)(\/.*)?$/;

const parsed = (address: string): URL | undefined =>
  URL.canParse(address) ? new URL(address) : undefined;

interface ScreenUrlReading {
  attempts?: number;
  delayMs?: number;
  sleep?: (ms: number) => Promise<unknown>;
}

export async function readScreenUrl(
  read: () => Promise<{ url: string | null }>,
  options: ScreenUrlReading = {},
): Promise<string | undefined> {
  const { attempts = 1, delayMs = SCREEN_URL_RETRY_DELAY_MS, sleep = abortableDelay } = options;
  for (let left = Math.max(1, attempts) - 1; ; left -= 1) {
    try {
      const { url } = await read();
      if (url) return url;
      if (left === 0) return undefined;
    } catch (error) {
      if (left === 0 || !isRetryableError(error)) throw error;
    }
    await sleep(delayMs);
  }
}

/** The URL at which this device reaches the page; undefined if a web view must not load it. */
export function embeddableScreenUrl(
  address: string | undefined,
  apiBase: string,
): string | undefined {
  const url = parsed(address ?? '');
  const api = parsed(apiBase);
  if (!url || !api || !/^https?:$/.test(url.protocol)) return undefined;

  const isHidden = url.protocol === 'http:' || isPrivateNetworkHost(url.hostname);
  if (api.protocol === 'https:' && isProxiedScreenPage(url.href) && isHidden)
    return api.origin + url.pathname + url.search + url.hash;
  // "localhost" refers to the server, not to this device.
  if (isLocalhostOrLoopbackIp(url.hostname) && !isLocalhostOrLoopbackIp(api.hostname))
    url.hostname = api.hostname;
  return url.protocol === 'https:' || isPrivateNetworkHost(url.hostname) ? url.href : undefined;
}

/** Whether the server proxies the page. Only such pages report the state of their connection. */
export const isProxiedScreenPage = (address: string): boolean =>
  parsed(address)?.pathname.startsWith(SCREEN_PAGES) ?? false;

/** Identifies the stream of a URL, without its secret. */
export function screenStreamKey(address: string): string {
  const url = parsed(address);
  if (!url) return address;
  const [, kind, , rest = ''] = CAPABILITY_PATH.exec(url.pathname) ?? [];
  if (kind) return url.origin + SCREEN_PAGES + kind + rest;
  const viewOnly = url.searchParams.get('view_only');
  return url.origin + url.pathname + (viewOnly === null ? '' : `?view_only=${viewOnly}`);
}

/** The expiry time of a URL in milliseconds, if it contains one. */
export function screenCapabilityExpiresAt(address: string): number | undefined {
  const [, , capability = ''] = CAPABILITY_PATH.exec(parsed(address)?.pathname ?? '') ?? [];
  const time = Number(/^(\d+)\./.exec(capability)?.[1]);
  return Number.isSafeInteger(time) ? time : undefined;
}

export const isScreenExpired = (address: string, now = serverNow()): boolean =>
  (screenCapabilityExpiresAt(address) ?? Number.POSITIVE_INFINITY) <= now;

/** The time from which the age of a URL is counted. */
export function screenRenewReadAt(address: string | undefined, readAt: number): number {
  const expiresAt = address && screenCapabilityExpiresAt(address);
  return expiresAt ? expiresAt - SCREEN_URL_RENEW_LEAD_MS : readAt;
}

/** Keeps the loaded URL of a stream unless it expires soon: a reload would interrupt it. */
export function retainScreenSource(loaded: string, next: string, now = serverNow()): string {
  if (screenStreamKey(loaded) !== screenStreamKey(next)) return next;
  const loadedEnd = screenCapabilityExpiresAt(loaded);
  const nextEnd = screenCapabilityExpiresAt(next);
  if (loadedEnd === undefined || nextEnd === undefined) return loaded;
  return nextEnd > loadedEnd && loadedEnd - now <= SCREEN_URL_REPLACE_WINDOW_MS ? next : loaded;
}

export function nextLoadedScreenUrl(
  loaded: string | undefined,
  next: string | undefined,
  mayLoad: boolean,
  now = serverNow(),
): string | undefined {
  if (!mayLoad || !next) return undefined;
  return loaded ? retainScreenSource(loaded, next, now) : next;
}

/**
 * Whether a message comes from the page of the screen. Sandboxed pages report the origin "null",
 * and are identified by the URL that the web view loaded last.
 */
export function fromScreenPage(
  speaker: string,
  source: string,
  lastLoadStart: string | undefined,
): boolean {
  const page = parsed(source);
  if (!page) return false;
  if (speaker !== 'null') return parsed(speaker)?.origin === page.origin;
  return isProxiedScreenPage(source) && parsed(lastLoadStart ?? '')?.href === page.href;
}

/** Parses the state that a page reports; undefined for other messages. */
export function screenPageState(message: string): ScreenPageState | undefined {
  let report: unknown;
  try {
    report = JSON.parse(message);
  } catch {
    return undefined;
  }
  if (Object(report) !== report || Object.keys(report as object).join() !== 'wembletScreen')
    return undefined;
  const { wembletScreen } = report as { wembletScreen: unknown };
  return SCREEN_PAGE_STATES.find((state) => state === wembletScreen);
}

/** The HTTP status of the page; 0 if it redirects, for example to a login. */
export async function screenPageStatus(
  address: string,
  request: typeof fetch = fetch,
  signal?: AbortSignal,
): Promise<number | undefined> {
  // Browsers omit the fragment from `response.url`.
  const [page = ''] = address.split('#');
  try {
    const response = await request(page, {
      cache: 'no-store',
      credentials: 'omit',
      redirect: 'manual',
      signal,
    });
    void cancelResponseBody(response);
    const { url, redirected, type, status } = response;
    return redirected || type === 'opaqueredirect' || (url && url !== page) ? 0 : status;
  } catch {
    return undefined;
  }
}
