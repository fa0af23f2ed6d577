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

/** An absolute address of any scheme. @internal */
export const WebAddress = v.pipe(v.string(), v.url());

/** With a user name, "https://shop.example@evil.example" opens evil.example. @internal */
export const hasCredentials = (url: URL) => Boolean(url.username || url.password);

/** Is it an https address that names no user? @internal */
export const isPlainHttps = (address: string) => {
  const url = parsedUrl(address);
  return url?.protocol === 'https:' && !hasCredentials(url);
};

/** The address in its serialised form, or nothing unless it is https and names no user. */
export function publicHttpsUrl(address: string): string | undefined {
  const url = /^https:\/\//i.test(address) ? parsedUrl(address) : undefined;
  return url && !hasCredentials(url) && url.href.length <= MAX_PUBLIC_URL_LENGTH
    ? url.href
    : undefined;
}

/** Takes an https address; the message is for another scheme, or a user name in it. @internal */
export const httpsAddress = (message: string) =>
  v.config(v.pipe(trimmedText(0, MAX_PUBLIC_URL_LENGTH), v.url(), v.check(isPlainHttps, message)), {
    abortPipeEarly: true,
  });
