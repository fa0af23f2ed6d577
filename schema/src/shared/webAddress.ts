import * as v from 'valibot';
import { trimmedText } from './fields';

export const MAX_PUBLIC_URL_LENGTH = 2048;

/** @internal */
export function parsedUrl(address: string): URL | undefined {
  try {
    return new URL(address);
  } catch {
    return undefined;
  }
}

/** An absolute URL with any scheme. @internal */
export const WebAddress = v.pipe(v.string(), v.url());

/**
 * Credentials can disguise the host: "https://shop.example@evil.example" opens evil.example.
 * @internal
 */
export const hasCredentials = (url: URL) => Boolean(url.username || url.password);

/** Is this an https address without credentials? @internal */
export const isPlainHttps = (address: string) => {
  const url = parsedUrl(address);
  return url?.protocol === 'https:' && !hasCredentials(url);
};

/**
 * Normalizes an https address. Returns undefined for other schemes and for addresses with
 * credentials.
 */
export function publicHttpsUrl(address: string): string | undefined {
  const url = /^https:\/\//i.test(address) ? parsedUrl(address) : undefined;
  return url && !hasCredentials(url) && url.href.length <= MAX_PUBLIC_URL_LENGTH
    ? url.href
    : undefined;
}

/** Accepts https addresses. `message` is shown for other schemes and for credentials. @internal */
export const httpsAddress = (message: string) =>
  v.config(v.pipe(trimmedText(0, MAX_PUBLIC_URL_LENGTH), v.url(), v.check(isPlainHttps, message)), {
    abortPipeEarly: true,
  });
