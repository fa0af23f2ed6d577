import { PRODUCT_URL } from '../shared/deploymentValues';
import { isOneOf } from '../shared/lists';

/** Request header with the kind of client and its build: "mobile/20261226002439". */
export const CLIENT_BUILD_HEADER = 'x-wemblet-client-build';
/** Response header with the build of the server. */
export const SERVER_BUILD_HEADER = 'x-wemblet-build';
export const CLIENT_UPDATE_REQUIRED = 'CLIENT_UPDATE_REQUIRED';
export const CLIENT_UPDATE_REQUIRED_STATUS = 426;
export const CLIENT_KINDS = ['web', 'mobile'] as const;
export type ClientKind = (typeof CLIENT_KINDS)[number];
export const ANDROID_APK_URL = `${PRODUCT_URL}/desktop/updates/stable/Wemblix.apk`;

/** The oldest supported build of each kind of client. */
export type MinimumClientBuilds = Partial<Record<ClientKind, string>>;

const isClientKind = isOneOf(CLIENT_KINDS);

/** Formats a build id: the UTC time as YYYYMMDDHHMMSS. */
export const buildIdAt = (time: Date) => time.toISOString().replace(/\D/g, '').slice(0, 14);

export const isBuildId = (value: unknown): value is string =>
  typeof value === 'string' && /^\d{14}$/.test(value);

/** Compares two build ids. Returns null if one of them is invalid. */
export function compareBuilds(a: unknown, b: unknown): -1 | 0 | 1 | null {
  if (!isBuildId(a) || !isBuildId(b)) return null;
  if (a === b) return 0;
  return a < b ? -1 : 1;
}

export const formatClientBuild = (kind: ClientKind, build: string) => `${kind}/${build}`;

export function parseClientBuild(text = ''): { kind: ClientKind; build: string } | null {
  const [kind, build, ...more] = text.trim().split('/');
  return isClientKind(kind) && isBuildId(build) && !more.length ? { kind, build } : null;
}

/** Parses the setting WEMBLET_MIN_CLIENT_BUILD: "web=20261226002439, mobile=…". */
export function parseMinimumClientBuilds(setting = ''): MinimumClientBuilds {
  const builds: MinimumClientBuilds = {};
  for (const entry of setting.split(',').map((part) => part.trim())) {
    if (!entry) continue;
    const [kind, build, ...more] = entry.split('=').map((part) => part.trim());
    if (!isClientKind(kind) || !isBuildId(build) || more.length)
      throw new Error(
        `Invalid WEMBLET_MIN_CLIENT_BUILD entry "${entry}": use web=YYYYMMDDHHMMSS or mobile=YYYYMMDDHHMMSS`,
      );
    builds[kind] = build;
  }
  return builds;
}

/** Is the client older than the minimum? Clients that don't send a build are accepted. */
export function clientUpdateRequired(
  clientBuild: string | undefined,
  minimum: MinimumClientBuilds,
): boolean {
  const client = parseClientBuild(clientBuild);
  return client !== null && compareBuilds(client.build, minimum[client.kind]) === -1;
}

export function isClientUpdateRequiredError(error: unknown): boolean {
  if (typeof error !== 'object' || error === null) return false;
  const { code, status } = error as { code?: unknown; status?: unknown };
  return code === CLIENT_UPDATE_REQUIRED || status === CLIENT_UPDATE_REQUIRED_STATUS;
}
