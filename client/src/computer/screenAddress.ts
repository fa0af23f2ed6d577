import { isLocalhostOrLoopbackIp, isPrivateNetworkHost } from '@wemblix/schema/shared';

import { abortableDelay, cancelResponseBody, isRetryableError } from '../server';
import { serverNow } from '../state';
import { SCREEN_PAGE_STATES, type ScreenPageState } from './screenReconnect';

// The desktop of a computer is a web page. Whoever has its address can use the computer: it is good
// for a short time only, and belongs into no log, report or file.

/** How often the address is asked for when a computer is opened, which may not have one yet. */
export const SCREEN_URL_OPEN_ATTEMPTS = 5;
export const SCREEN_URL_RETRY_DELAY_MS = 400;
/** The age at which an address is renewed. */
export const SCREEN_URL_RENEW_MS = 3_000_000;
/** An address that says when it ends counts as read this long before. */
export const SCREEN_URL_RENEW_LEAD_MS = 3_600_000;
/** Only this near its end does a page that works make room for one of a newer address. */
export const SCREEN_URL_REPLACE_WINDOW_MS = 900_000;

const SCREEN_PAGES = '/novnc/session/';
/** The kind of stream, until when the address is good, and what follows the secret part. */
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

/** The address under which this device reaches the page, if a web view may load it at all. */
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
  // The server means itself.
  if (isLocalhostOrLoopbackIp(url.hostname) && !isLocalhostOrLoopbackIp(api.hostname))
    url.hostname = api.hostname;
  return url.protocol === 'https:' || isPrivateNetworkHost(url.hostname) ? url.href : undefined;
}

/** Whether the server passes the page on, which then tells how its connection is doing. */
export const isProxiedScreenPage = (address: string): boolean =>
  parsed(address)?.pathname.startsWith(SCREEN_PAGES) ?? false;

/** What an address shows, whichever secret it carries. */
export function screenStreamKey(address: string): string {
  const url = parsed(address);
  if (!url) return address;
  const [, kind, , rest = ''] = CAPABILITY_PATH.exec(url.pathname) ?? [];
  if (kind) return url.origin + SCREEN_PAGES + kind + rest;
  const viewOnly = url.searchParams.get('view_only');
  return url.origin + url.pathname + (viewOnly === null ? '' : `?view_only=${viewOnly}`);
}

/** When the address ends, in milliseconds, if it says so. */
export function screenCapabilityExpiresAt(address: string): number | undefined {
  const [, , capability = ''] = CAPABILITY_PATH.exec(parsed(address)?.pathname ?? '') ?? [];
  const time = Number(/^(\d+)\./.exec(capability)?.[1]);
  return Number.isSafeInteger(time) ? time : undefined;
}

export const isScreenExpired = (address: string, now = serverNow()): boolean =>
  (screenCapabilityExpiresAt(address) ?? Number.POSITIVE_INFINITY) <= now;

/** From when the age of an address is counted. */
export function screenRenewReadAt(address: string | undefined, readAt: number): number {
  const expiresAt = address && screenCapabilityExpiresAt(address);
  return expiresAt ? expiresAt - SCREEN_URL_RENEW_LEAD_MS : readAt;
}

/** A newer address of the same stream would only interrupt it, unless the loaded one ends soon. */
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
 * Whether the screen's own page speaks. A sandboxed page has "null" for an address, and is known by
 * what the view began to load last.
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

/** The state that a message of the page tells, if it is one that does. */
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

/** The status with which the page answers; 0 where it leads elsewhere, as to a sign-in. */
export async function screenPageStatus(
  address: string,
  request: typeof fetch = fetch,
  signal?: AbortSignal,
): Promise<number | undefined> {
  // A fragment stays here, and browsers leave it out of the address that they report.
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
