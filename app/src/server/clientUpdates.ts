import { t } from '@wemblix/i18n';
import {
  ANDROID_APK_URL,
  buildIdAt,
  CLIENT_BUILD_HEADER,
  formatClientBuild,
} from '@wemblix/schema/server';

import { askInAlert } from '../platform/alerts';
import { subscribeAppState } from '../platform/appForeground';
import {
  downloadUpdate,
  restartIntoUpdate,
  takesUpdates,
  updateCreatedAt,
} from '../platform/appUpdates';
import { openExternalAddress } from '../platform/externalAddress';
import { configureClientBuild, type RequestHeaders } from './requestContext';

const FOREGROUND_UPDATE_CHECK_MS = 900_000;

/** Returns the build id of the running bundle, or undefined if the app has no OTA updates. */
export function mobileClientBuild(): string | undefined {
  const createdAt = takesUpdates() ? updateCreatedAt() : null;
  return createdAt && !Number.isNaN(createdAt.getTime()) ? buildIdAt(createdAt) : undefined;
}

export function clientBuildHeaders(): RequestHeaders {
  const build = mobileClientBuild();
  return build ? { [CLIENT_BUILD_HEADER]: formatClientBuild('mobile', build) } : {};
}

/** Adds the build id to every request, and prompts for an update when the server requires one. */
export const installClientUpdates = (): void =>
  configureClientBuild({ headers: clientBuildHeaders, onUpdateRequired: noteClientUpdateRequired });

let isAsking = false;

/** Prompts for the required update, once for any number of rejected requests. */
export function noteClientUpdateRequired(): void {
  if (isAsking) return;
  isAsking = true;
  void askInAlert({
    title: t('Update required'),
    buttons: [{ text: t('Update'), answer: 'update' }],
    dismissible: false,
  })
    .then(applyRequiredUpdate)
    .finally(() => {
      isAsking = false;
    });
}

/** Restarts into a newer bundle, or opens the download of the latest APK. Never rejects. */
export async function applyRequiredUpdate(): Promise<void> {
  try {
    if (await downloadUpdate()) return await restartIntoUpdate();
  } catch {
    // The APK contains the latest bundle, too.
  }
  await openExternalAddress(ANDROID_APK_URL).catch(() => {});
}

/** Downloads updates when the app returns to the foreground. They run after the next start. */
export function watchForegroundUpdates(now: () => number = Date.now): () => void {
  if (!takesUpdates()) return () => {};
  let lastCheck = now();
  let wasAway = false;
  return subscribeAppState((state) => {
    if (state === 'background') wasAway = true;
    if (state !== 'active' || !wasAway) return;
    wasAway = false;
    if (now() - lastCheck < FOREGROUND_UPDATE_CHECK_MS) return;
    lastCheck = now();
    downloadUpdate().catch(() => {});
  });
}
