import { t } from '@wemblix/i18n';
import { isPrivateNetworkHost } from '@wemblix/schema/shared';
import punycode from 'punycode.js';

/** The server of an app whose build names none that is usable. */
export const LOCAL_API = 'http://127.0.0.1:3100';

export type ApiBaseResult = { ok: true; url: string } | { ok: false; error: string };

const parsedUrl = (text: string): URL | null => {
  try {
    return new URL(text);
  } catch {
    return null;
  }
};

/** The origin of a typed server address, or what is wrong with it. */
export function normalizeApiBase(text: string): ApiBaseResult {
  const typed = text.trim();
  if (!typed) return refused(t('Enter a server URL'));
  const url = parsedUrl(/^[a-z][a-z\d+.-]*:\/\//i.test(typed) ? typed : `https://${typed}`);
  if (!url) return refused(t('That doesn’t look like a URL'));
  if (url.protocol !== 'https:' && url.protocol !== 'http:')
    return refused(t('Use an http or https URL'));
  if (!url.hostname) return refused(t('That URL is missing a host'));
  if (isExposed(url)) return refused(t('Public servers need https://'));
  return { ok: true, url: `${url.protocol}//${url.host}` };
}

const refused = (error: string): ApiBaseResult => ({ ok: false, error });

/** Without encryption only a private network will do. */
const isExposed = ({ protocol, hostname }: URL) =>
  protocol === 'http:' && !isPrivateNetworkHost(hostname);

/**
 * The host of an address with its port, as screens name a server. The phone's own parser keeps a letter
 * that only looks like another one, where browsers say "xn--…".
 */
export function displayApiHost(address: string): string {
  const { hostname = '', port = '' } = parsedUrl(address) ?? {};
  return hostname ? punycode.toASCII(hostname) + (port && `:${port}`) : address;
}

/** Warns of an address that would carry everything in the clear; null where there is no need. */
export function apiBaseWarning(address: string): string | null {
  const url = parsedUrl(address);
  return url && isExposed(url)
    ? t('Public servers need https://. HTTP only works on your local network.')
    : null;
}
