/*
 * Turns what Expo reports about the running app into short version labels. Blank values are first
 * reduced to null, so that the formatting functions can simply leave out missing parts. The update
 * is resolved to plain data first and translated only when its label is formatted.
 */
import type { Translate } from '@wemblix/i18n';
import * as Application from 'expo-application';
import Constants from 'expo-constants';
import * as Updates from 'expo-updates';

export const WEMBLET_RELEASE_VERSION = '1.0.91';
export const WEMBLET_RELEASE_LABEL = `V ${WEMBLET_RELEASE_VERSION}`;

/** The running bundle: the one embedded in the app, or an over-the-air update. */
type UpdateIdentity =
  | { kind: 'embedded' }
  | { kind: 'ota'; id: string; channel: string | null; createdAt: string | null };

interface AppVersionInfo {
  nativeLabel: string | null;
  update: UpdateIdentity;
}

/**
 * Trims a string; anything blank or not a string becomes null, so `??` can move on to the next
 * source.
 */
const filled = (value: unknown): string | null =>
  (typeof value === 'string' && value.trim()) || null;

export function getAppVersionInfo(): AppVersionInfo {
  const config = Constants.expoConfig;
  // Used only if the installed app reports no build number; a code of 0 counts as missing.
  const versionCode = config?.android?.versionCode;
  return {
    nativeLabel: formatNativeVersionLabel(
      filled(Application.nativeApplicationVersion) ?? filled(config?.version),
      filled(Application.nativeBuildVersion) ?? (versionCode ? String(versionCode) : null),
    ),
    update: resolveUpdateIdentity(),
  };
}

export function formatNativeVersionLabel(
  version: string | null,
  build: string | null,
): string | null {
  const [name, number] = [filled(version), filled(build)];
  // With only one of the two, that one stands alone: null and "42" give "42".
  return name && number ? `${name} (${number})` : (name ?? number);
}

/**
 * Tests pass their own `running` object instead of the Expo module. An update without a usable ID
 * counts as embedded.
 */
export function resolveUpdateIdentity(running: RunningUpdate = Updates): UpdateIdentity {
  const id = filled(running.updateId);
  if (!running.isEnabled || running.isEmbeddedLaunch || !id) return { kind: 'embedded' };
  // `toISOString` throws for an invalid date, hence the check below. The day is in UTC, not in the
  // device's time zone.
  const created = running.createdAt;
  return {
    kind: 'ota',
    id: shortUpdateId(id),
    channel: filled(running.channel),
    createdAt:
      created && !Number.isNaN(created.getTime()) ? created.toISOString().slice(0, 10) : null,
  };
}

type RunningUpdate = Pick<
  typeof Updates,
  'isEnabled' | 'isEmbeddedLaunch' | 'updateId' | 'channel' | 'createdAt'
>;

/**
 * "AB12CD34-0000-…" becomes "ab12cd34". An ID of nothing but hyphens would end up empty, so its
 * own first characters are used instead.
 */
export const shortUpdateId = (id: string): string =>
  id.replaceAll('-', '').toLowerCase().slice(0, 8) || id.slice(0, 8);

export function formatUpdateLabel(update: UpdateIdentity, t: Translate): string {
  if (update.kind === 'embedded') return t('Embedded');
  const { id, channel, createdAt: date } = update;
  if (channel) {
    return date
      ? t('{channel} {id}, {date}', { channel, id, date })
      : t('{channel} {id}', { channel, id });
  }
  return date ? t('OTA {id}, {date}', { id, date }) : t('OTA {id}', { id });
}
