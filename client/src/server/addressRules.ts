import { t } from '@wemblix/i18n';
import { isPrivateNetworkHost } from '@wemblix/schema/shared';
import punycode from 'punycode.js';

/** Default server of builds without a valid address. */
export const LOCAL_API = 'http://127.0.0.1:3100';

export type ApiBaseResult = { ok: true; url: string } | { ok: false; error: string };

const parsedUrl = (text: string): URL | null => {
  try {
    return new URL(text);
  } catch {
    return null;
  }
};

/** Returns the origin of an entered server address, or a localized error. */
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

/** Unencrypted HTTP is only allowed in private networks. */
const isExposed = ({ protocol, hostname }: URL) =>
  protocol === 'http:' && !isPrivateNetworkHost(hostname);

/**
 * Returns the host with its port. React Native's URL parser doesn't convert lookalike letters to
 * punycode ("xn--…"), as browsers do.
 */
export function displayApiHost(address: string): string {
  const { hostname = '', port = '' } = parsedUrl(address) ?? {};
  return hostname ? punycode.toASCII(hostname) + (port && `:${port}`) : address;
}

/** Returns a warning if requests to a public server would be unencrypted, otherwise null. */
export function apiBaseWarning(address: string): string | null {
  const url = parsedUrl(address);
  return url && isExposed(url)
    ? t('Public servers need https://. HTTP only works on your local network.')
    : null;
}
