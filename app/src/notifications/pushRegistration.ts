import { createKeyedPromiseCache } from '@wemblix/client/state';
import { newClientId } from '@wemblix/client/text';

import {
  giveUpPushToken,
  hasPushService,
  mayNotify,
  readPushToken,
} from '../platform/pushNotifications';
import { readStored, writeStored } from '../platform/secureStore';
import { rpc } from '../server/procedureCall';
import { currentSessionGeneration } from '../session/sessionToken';
import { nativeNotifications } from './nativeNotifications';

/** Has the server send notifications to this device. Only asking for the permission can fail. */
export async function registerPushToken(): Promise<void> {
  if (!hasPushService() || !(await mayNotify())) return;
  try {
    // Without a connection the old address could not be given up.
    leaving = leaving?.catch(giveUpPushToken);
    await leaving;
    const token = await readPushToken();
    if (!token) return;
    const showsSenders = nativeNotifications()?.supportsSenderAvatars === true;
    await rpc('notifications/registerPush', {
      token,
      ...(showsSenders && { presentation: 'android_sender' }),
    });
    await registerCallPushToken({ expoToken: token });
  } catch {
    // The next start of the home screen tries again.
  }
}

/** The address that a new session gets must not be the one that goes, nor one that should have gone. */
let leaving: Promise<void> | undefined;

/**
 * Without a session, nothing may arrive for the account that was signed in, even if its server could
 * not be told. Never fails: the next start without a session does it again.
 */
export function leavePushService(): void {
  if (!hasPushService()) return;
  leaving = giveUpPushToken();
  leaving.catch(() => {});
}

/** Where bots can ring: at the push service, and at the device's own call service. */
interface CallPushFields {
  expoToken?: string;
  voipToken?: string;
}

/** What the current session has told the server. */
let registration: { generation: number; fields: CallPushFields; accepted?: string } | undefined;

/** Has the server ring this device, with all that was given in this session. Fails when it refuses. */
export async function registerCallPushToken(fields: CallPushFields): Promise<void> {
  if (nativeNotifications()?.incomingState === undefined) return;
  const generation = currentSessionGeneration();
  if (registration?.generation !== generation) registration = { generation, fields: {} };
  const current = registration;
  current.fields = { ...current.fields, ...fields };
  const sent = current.fields;
  const record = JSON.stringify(sent);
  if (record === current.accepted) return;

  const deviceId = await installationId();
  if (currentSessionGeneration() !== generation) return;
  await rpc('notifications/registerCallPush', { deviceId, platform: 'android', ...sent });
  if (currentSessionGeneration() === generation) current.accepted = record;
}

/** For a session that the server had been told to forget and that lives on after all. */
export function registerPushAgain(): void {
  if (registration) registration.accepted = undefined;
  registerPushToken().catch(() => {});
}

const INSTALLATION_RECORD = 'wemblet.call-device';

const installation = createKeyedPromiseCache(async (record) => {
  const known = await readStored(record);
  if (known) return known;
  const created = newClientId();
  await writeStored(record, created);
  return created;
});

/** The name of this installation, the same for every session. Fails when the device can't keep it. */
export const installationId = (): Promise<string> => installation.get(INSTALLATION_RECORD);
