// Classifies hosts by network. There is no DNS lookup: host names are matched as text, and IP
// addresses by range. Unrecognized hosts are never considered private.
import { CLOUD_METADATA_HOSTS } from './deploymentValues';
import { parsedUrl } from './webAddress';

/** Parses an IPv4 address as a number. Short, octal and hexadecimal notations are rejected. */
function parseIpv4(text: string): number | undefined {
  const groups = text.split('.');
  if (groups.length !== 4) return undefined;
  if (!groups.every((group) => /^(?:0|[1-9]\d{0,2})$/.test(group) && Number(group) <= 255))
    return undefined;
  return groups.reduce((address, group) => address * 256 + Number(group), 0);
}

/** Parses an IPv6 address as eight groups. Accepts and ignores a zone ("fe80::1%eth0"). */
function parseIpv6(text: string): number[] | undefined {
  const [, address] = /^([^%]*)(?:%[\da-z._~-]+)?$/.exec(text) ?? [];
  if (!address?.includes(':')) return undefined;
  const pieces = address.split('::').map((piece) => (piece ? piece.split(':') : []));
  if (pieces.length > 2) return undefined;

  const tail = pieces.at(-1)!;
  if (tail.at(-1)?.includes('.')) {
    const ipv4 = parseIpv4(tail.pop()!);
    if (ipv4 === undefined) return undefined;
    tail.push((ipv4 >>> 16).toString(16), (ipv4 & 0xffff).toString(16));
  }
  const [head = [], rest] = pieces;
  const written = head.length + (rest?.length ?? 0);
  if (rest ? written > 7 : written !== 8) return undefined;
  const groups = [...head, ...Array<string>(8 - written).fill('0'), ...(rest ?? [])];
  if (!groups.every((group) => /^[\da-f]{1,4}$/.test(group))) return undefined;
  return groups.map((group) => Number.parseInt(group, 16));
}

const lastIpv4 = (groups: readonly number[]) => groups[6]! * 0x10000 + groups[7]!;
const startsWith = (groups: readonly number[], ...start: number[]) =>
  start.every((group, index) => groups[index] === group);

const isMapped = (groups: readonly number[]) => startsWith(groups, 0, 0, 0, 0, 0, 0xffff);

/** The IPv4 address that is embedded in an IPv6 address: mapped, compatible, NAT64 or 6to4. */
function embeddedIpv4(groups: readonly number[]): number | undefined {
  if (isMapped(groups) || startsWith(groups, 0, 0, 0, 0, 0, 0)) return lastIpv4(groups);
  if (startsWith(groups, 0x64, 0xff9b, 0, 0, 0, 0)) return lastIpv4(groups);
  if (groups[0] === 0x2002) return groups[1]! * 0x10000 + groups[2]!;
  return undefined;
}

function ipv4Constant(text: string): number {
  const address = parseIpv4(text);
  if (address === undefined) throw new Error(`Invalid IPv4 constant ${text}`);
  return address;
}

/** Creates a test for CIDR ranges such as "10.0.0.0/8". */
function within(...ranges: string[]): (address: number) => boolean {
  const parsed = ranges.map((range) => {
    const [network = '', prefix] = range.split('/');
    return { first: ipv4Constant(network), size: 2 ** (32 - Number(prefix)) };
  });
  return (address) => parsed.some(({ first, size }) => address >= first && address < first + size);
}

const isIpv4Loopback = within('127.0.0.0/8');
const isIpv4LinkLocal = within('169.254.0.0/16');
const isIpv4Metadata = within('169.254.169.254/32', '169.254.170.2/32', '100.100.100.200/32');
const isIpv4Private = within(
  '10.0.0.0/8',
  '100.64.0.0/10',
  '127.0.0.0/8',
  '172.16.0.0/12',
  '192.168.0.0/16',
);
const isIpv4NonPublic = within(
  '0.0.0.0/8', // this network
  '10.0.0.0/8',
  '100.64.0.0/10', // carrier-grade NAT
  '127.0.0.0/8',
  '169.254.0.0/16',
  '172.16.0.0/12',
  '192.0.0.0/24', // protocol assignments
  '192.88.99.0/24', // 6to4 relays
  '192.168.0.0/16',
  '198.18.0.0/15', // benchmarks
  '224.0.0.0/4', // multicast
  '240.0.0.0/4', // reserved, broadcast
);

const isIpv6Loopback = (groups: readonly number[]) => startsWith(groups, 0, 0, 0, 0, 0, 0, 0, 1);
const isIpv6Metadata = (groups: readonly number[]) =>
  startsWith(groups, 0xfd00, 0xec2, 0, 0, 0, 0, 0, 0x254);
const isUniqueLocal = (groups: readonly number[]) => (groups[0]! & 0xfe00) === 0xfc00;

function isIpv6NonPublic(groups: readonly number[]): boolean {
  const [first = 0, second = 0] = groups;
  if (startsWith(groups, 0, 0, 0, 0, 0, 0, 0) && groups[7]! <= 1) return true;
  if (first >> 8 === 0xff) return true; // multicast
  if ((first & 0xff80) === 0xfe80) return true; // link-local and deprecated site-local
  if (isUniqueLocal(groups)) return true;
  if (startsWith(groups, 0x64, 0xff9b, 1)) return true; // local NAT64
  if (startsWith(groups, 0x100, 0, 0, 0)) return true; // discard prefix
  if (first === 0x2001 && second < 0x200) return true; // protocol assignments
  const ipv4 = embeddedIpv4(groups);
  return ipv4 !== undefined && isIpv4NonPublic(ipv4);
}

const prepared = (host: string) => host.toLowerCase().replace(/^\[/, '').replace(/\]$/, '');

/** Applies the test for the type of the host. Host names return `otherwise`. */
function judge(
  host: string,
  ipv4: (address: number) => boolean,
  ipv6: (groups: readonly number[]) => boolean,
  name = false,
): boolean {
  const text = prepared(host);
  const address = parseIpv4(text);
  if (address !== undefined) return ipv4(address);
  const groups = parseIpv6(text);
  return groups ? ipv6(groups) : name;
}

/** Converts to lowercase, and removes brackets and the trailing dot of a fully qualified name. */
export const normalizeHost = (host: string) => prepared(host).replace(/\.$/, '');

export function ipVersion(host: string): 4 | 6 | 0 {
  const text = prepared(host);
  if (parseIpv4(text) !== undefined) return 4;
  return parseIpv6(text) ? 6 : 0;
}

export const isLoopbackAddress = (host: string) =>
  judge(host, isIpv4Loopback, (groups) =>
    isMapped(groups) ? isIpv4Loopback(lastIpv4(groups)) : isIpv6Loopback(groups),
  );

export const isLinkLocalAddress = (host: string) =>
  judge(host, isIpv4LinkLocal, (groups) => {
    const ipv4 = embeddedIpv4(groups);
    return ipv4 === undefined ? (groups[0]! & 0xffc0) === 0xfe80 : isIpv4LinkLocal(ipv4);
  });

/** Is this the metadata service of a cloud provider, which returns credentials? */
export const isCloudMetadataAddress = (host: string) =>
  judge(host, isIpv4Metadata, (groups) => {
    const ipv4 = embeddedIpv4(groups);
    return isIpv6Metadata(groups) || (ipv4 !== undefined && isIpv4Metadata(ipv4));
  });

/** Not a public address? Also true for host names, which can resolve to any address. */
export const isNonPublicAddress = (host: string) =>
  judge(host, isIpv4NonPublic, isIpv6NonPublic, true);

/** An address in a local network? False for IPv6 addresses with an embedded IPv4 address. */
export const isPrivateNetworkAddress = (host: string) =>
  !isCloudMetadataAddress(host) &&
  judge(host, isIpv4Private, (groups) => isIpv6Loopback(groups) || isUniqueLocal(groups));

export const isLocalhostOrLoopbackIp = (host: string) =>
  prepared(host) === 'localhost' || judge(host, isIpv4Loopback, isIpv6Loopback);

export const isLoopbackHost = (host: string) =>
  isLocalhostOrLoopbackIp(host) || prepared(host).endsWith('.localhost');

export const isPrivateNetworkHost = (host: string) =>
  isLoopbackHost(host) || prepared(host).endsWith('.local') || isPrivateNetworkAddress(host);

export const isInternalHostname = (host: string) =>
  /^localhost$|\.(?:localhost|local|internal)$/.test(normalizeHost(host));

export const isCloudMetadataHost = (host: string) =>
  CLOUD_METADATA_HOSTS.includes(normalizeHost(host)) || isCloudMetadataAddress(normalizeHost(host));

/** Returns the origin if it is https, or http on the local computer. Otherwise returns null. */
export function secureHttpOrigin(address?: string | null): string | null {
  const url = address ? parsedUrl(address) : undefined;
  if (url?.protocol === 'https:') return url.origin;
  return url?.protocol === 'http:' && isLoopbackHost(url.hostname) ? url.origin : null;
}
