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

/** The build id of the running script; undefined where the app takes no updates. */
export function mobileClientBuild(): string | undefined {
  const createdAt = takesUpdates() ? updateCreatedAt() : null;
  return createdAt && !Number.isNaN(createdAt.getTime()) ? buildIdAt(createdAt) : undefined;
}

export function clientBuildHeaders(): RequestHeaders {
  const build = mobileClientBuild();
  return build ? { [CLIENT_BUILD_HEADER]: formatClientBuild('mobile', build) } : {};
}

/** Has every request tell which build asks, and hears when the server no longer serves it. */
export const installClientUpdates = (): void =>
  configureClientBuild({ headers: clientBuildHeaders, onUpdateRequired: noteClientUpdateRequired });

let isAsking = false;

/** Asks for the update that the server demands: once, however many requests it refuses. */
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

/** Restarts into a newer script, or leads to the newest package where there is none. Never fails. */
export async function applyRequiredUpdate(): Promise<void> {
  try {
    if (await downloadUpdate()) return await restartIntoUpdate();
  } catch {
    // The package holds the newest script as well.
  }
  await openExternalAddress(ANDROID_APK_URL).catch(() => {});
}

/** Fetches updates when the user comes back to the app; they run from its next start on. */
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
