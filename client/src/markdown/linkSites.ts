import punycode from 'punycode.js';
import { parse } from 'tldts';

// A site is the domain that its owner registered. Users trust links by site.

/**
 * Parses an absolute web URL as browsers do. React Native's URL class leaves international hosts
 * such as "bücher.example" unchanged, where browsers and the server use "xn--bcher-kva.example".
 */
export function webUrl(address: string): URL | null {
  try {
    const url = new URL(address.trim());
    if (url.protocol !== 'https:' && url.protocol !== 'http:') return null;
    const host = punycode.toASCII(url.hostname);
    if (host !== url.hostname) url.hostname = host;
    return url;
  } catch {
    return null;
  }
}

export const normalizedHttpUrl = (address: string): string | null => webUrl(address)?.href ?? null;

export const urlSite = (address: string): string | null =>
  hostSite(webUrl(address)?.hostname ?? '');

/** The registered domain of a host. IP addresses and single-label hosts are their own site. */
export function hostSite(host: string): string | null {
  const name = hostName(host);
  return (name && (ownSite(name) ?? domainOf(name, { allowPrivateDomains: true }))) || name || null;
}

/** Like `hostSite`, but the customers of a hosting service share its domain. */
export function registrableDomain(host: string): string | null {
  const name = hostName(host);
  return name ? (ownSite(name) ?? domainOf(name, { allowPrivateDomains: false })) : null;
}

/**
 * The site of a link, without parts that its author can choose freely: subdomain, port, or an IP
 * address. A request to this site can't leak more than the domain.
 */
export function registeredSite(address: string): string | null {
  const name = hostName(webUrl(address)?.hostname ?? '');
  const domain = ownSite(name) ? null : domainOf(name, { allowPrivateDomains: true });
  return domain && `https://${domain}`;
}

const hostName = (host: string) => host.trim().toLowerCase().replace(/\.$/, '');

const ownSite = (name: string) =>
  name.startsWith('[') || parse(name, { validateHostname: false }).isIp ? name : null;

const domainOf = (name: string, scope: { allowPrivateDomains: boolean }) =>
  parse(name, { ...scope, validateHostname: false }).domain;

const WEB_ADDRESS = /\bhttps?:\/\/[^\s<>"'`]+/gi;
const AFTER_ADDRESS = /(?<![.,;:!?)\]}])[.,;:!?)\]}]+$/;

// Characters that separate mail addresses. The last five are full-width and ideographic
// punctuation.
const BETWEEN = String.raw`\s<>()[\]\\,;:"@\uff0c\uff1b\u3001\uff01\uff1f`;
const MAIL_ADDRESS = new RegExp(
  String.raw`(?:"(?:\\.|[^"\\]){0,256}"|(?<![^${BETWEEN}])[^${BETWEEN}]+)@(?:\[[^\]]{0,256}\]|[^${BETWEEN}]+)`,
  'g',
);

const LABEL = String.raw`[\p{L}\p{N}](?:[\p{L}\p{N}\p{M}-]{0,61}[\p{L}\p{N}\p{M}])?`;
const DOMAIN_NAME = new RegExp(
  String.raw`(?<![\p{L}\p{N}\p{M}_@.-])(?:${LABEL}\.)+\p{L}[\p{L}\p{N}\p{M}-]{0,62}[\p{L}\p{N}\p{M}](?![\p{L}\p{N}\p{M}_-])`,
  'gu',
);

/** The sites that a text mentions, in URLs or as bare domain names. */
export function sitesInText(text: string): Set<string> {
  const sites = new Set<string>();
  const add = (site: string | null) => site && sites.add(site);
  const rest = text.replace(WEB_ADDRESS, (address) => {
    add(urlSite(address.replace(AFTER_ADDRESS, '')));
    return ' ';
  });
  for (const [name] of rest.replace(MAIL_ADDRESS, ' ').matchAll(DOMAIN_NAME)) {
    const host = webUrl(`http://${name}`)?.hostname;
    if (!host) continue;
    const found = parse(host, { allowPrivateDomains: true, validateHostname: false });
    if (found.isIcann || found.isPrivate) add(found.domain);
  }
  return sites;
}
