import { createObservableStore } from '../state/observableStore';
import { textBoundary } from '../text/cutText';
import { urlSite, webUrl } from './linkSites';

// Rules for URLs in a chat. Bots write them, so they are untrusted.

const LINK_SCHEMES = ['http', 'https', 'mailto', 'tel'];
const IMAGE_SCHEMES = ['http', 'https'];

const schemeOf = (address: string) => /^\s*([a-z][a-z\d+.-]*):/i.exec(address)?.[1]?.toLowerCase();

/** Returns the trimmed address if its scheme is allowed, else null. */
export function sanitizeMarkdownUrl(address: string, allowRelative = false): string | null {
  const trimmed = address.trim();
  const scheme = schemeOf(trimmed);
  if (scheme) return LINK_SCHEMES.includes(scheme) ? trimmed : null;
  return allowRelative && /^(?:\.{0,2}\/|#)/.test(trimmed) ? trimmed : null;
}

/**
 * The normalized URL that opens when a link is tapped; null if it is invalid. Only this form may be
 * compared, shown and opened: "https:evil.example", for example, looks like a path of our own
 * server.
 */
export function linkTarget(address: string): string | null {
  const link = sanitizeMarkdownUrl(address);
  if (!link) return null;
  return IMAGE_SCHEMES.includes(schemeOf(link) ?? '') ? (webUrl(link)?.href ?? null) : link;
}

export const linkFaviconOrigin = (address: string): string | null =>
  webUrl(address)?.origin ?? null;

// Images

export function sanitizeMarkdownImageUrl(address: string): string | null {
  const link = sanitizeMarkdownUrl(address);
  return link && IMAGE_SCHEMES.includes(schemeOf(link) ?? '') ? link : null;
}

export interface RemoteImage {
  href: string;
  host: string;
}

export function remoteMarkdownImage(source: string): RemoteImage | null {
  const href = sanitizeMarkdownImageUrl(source);
  const host = href && webUrl(href)?.host;
  return href && host ? { href, host } : null;
}

const MAX_INLINE_IMAGE_LENGTH = 1_048_576;
const INLINE_IMAGE = /^data:image\/(?:png|gif|jpe?g|webp);base64,[a-z\d+/=]+$/i;

/** Returns the source of an image that is embedded as a data URL. */
export function inlineMarkdownImageSrc(source: string): string | null {
  const trimmed = source.trim();
  return trimmed.length <= MAX_INLINE_IMAGE_LENGTH && INLINE_IMAGE.test(trimmed) ? trimmed : null;
}

/** Images that the user loaded by tapping them. They load by themselves until the app ends. */
const loadedByTap = createObservableStore<ReadonlySet<string>>(new Set());

export const subscribeLoadedImages = loadedByTap.subscribe;
export const markRemoteImageLoaded = (address: string): void =>
  loadedByTap.update((loaded) => new Set(loaded).add(address));
export const remoteImageLoaded = (address: string): boolean =>
  loadedByTap.getSnapshot().has(address);

export const remoteImageRenders = (
  address: string,
  loadsByItself: boolean,
  isInRefusedLink: boolean,
): boolean => !isInRefusedLink && (loadsByItself || remoteImageLoaded(address));

/** Whether remote images load without a tap. */
export type RemoteImagesPreference = 'on' | 'off';
export const REMOTE_IMAGES_STORAGE_KEY = 'wemblet.loadRemoteImages';

export const normalizeRemoteImagesPreference = (stored?: string | null): RemoteImagesPreference =>
  stored?.trim().toLowerCase() === 'on' ? 'on' : 'off';

// Internal links

export const markdownPageId = (address?: string | null): string | null =>
  /^page:([\w-]{1,64})$/.exec(address ?? '')?.[1] ?? null;

export const MENTION_SCHEME = 'wemblet-mention:';

export function markdownMentionId(address?: string | null): string | null {
  if (!address?.startsWith(MENTION_SCHEME)) return null;
  return decoded(address.slice(MENTION_SCHEME.length), decodeURIComponent);
}

function decoded(text: string, decode: (text: string) => string): string | null {
  try {
    return decode(text) || null;
  } catch {
    return null;
  }
}

// Links that need confirmation

/** The base for relative addresses if our own server is unknown. No real link has this host. */
const NOWHERE = 'https://app.invalid';

/** Whether a link leaves the app's own server. Mail and phone links don't. */
export function markdownLinkRequiresConfirmation(
  address: string,
  appOrigin?: string | null,
): boolean {
  const own = appOrigin ? webUrl(appOrigin)?.origin : undefined;
  // With a scheme, browsers ignore the base, even if the address looks like a path.
  if (schemeOf(address)) {
    const origin = webUrl(address)?.origin;
    return origin !== undefined && origin !== own;
  }
  if (!address.trim()) return false;
  try {
    return new URL(address.trim(), own ?? NOWHERE).origin !== (own ?? NOWHERE);
  } catch {
    return false;
  }
}

export const markdownLinkSite = urlSite;

export function markdownLinkNeedsPrompt(
  address: string,
  appOrigin?: string | null,
  trustedSites: readonly string[] = [],
): boolean {
  if (!markdownLinkRequiresConfirmation(address, appOrigin)) return false;
  const site = markdownLinkSite(address);
  return !site || !trustedSites.includes(site);
}

// Displayed addresses

export function markdownLinkDisplayParts(
  address: string,
): { before: string; host: string; after: string } | null {
  const url = webUrl(address);
  if (!url) return null;
  const { href, host, username, password } = url;
  const user = username || password ? `${username}${password && `:${password}`}@` : '';
  const before = href.slice(0, href.indexOf('//') + 2) + user;
  return { before, host, after: href.slice(before.length + host.length) };
}

const LABEL_LENGTH = 40;
const SHORTEST_PATH = 12;

const comparable = (text: string) =>
  text
    .trim()
    .replace(/^https?:\/\//i, '')
    .replace(/\/$/, '')
    .toLowerCase();

/** If the text of a link is its own address, returns its host and path, truncated. */
export function linkLabel(label: string, address: string): string {
  const url = webUrl(address);
  const isOwnAddress = [address, decoded(address, decodeURI) ?? address]
    .map(comparable)
    .includes(comparable(label));
  if (!url || !isOwnAddress) return label;

  const host = url.host.replace(/^www\./i, '');
  // The lookbehind keeps this linear for long runs of slashes.
  const written = url.pathname.replace(/(?<!\/)\/+$/, '');
  // Removes invisible characters, which could reorder the visible ones.
  const path = (decoded(written, decodeURI) ?? written).replace(/[\p{Cc}\p{Cf}]/gu, '');
  const room = Math.max(SHORTEST_PATH, LABEL_LENGTH - host.length);
  return path.length <= room
    ? host + path
    : `${host}${path.slice(0, textBoundary(path, room - 1))}…`;
}
