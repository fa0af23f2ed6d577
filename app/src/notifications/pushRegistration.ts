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

/** Generation of the session whose server has this device's token. */
let registeredSession: number | undefined;

/** Registers this device for push notifications. Only rejects if the permission request fails. */
export async function registerPushToken(options?: { asks: boolean }): Promise<void> {
  if (!hasPushService() || !(await mayNotify(options))) return;
  const session = currentSessionGeneration();
  try {
    // Retries unregistering the old token, which fails offline.
    unregistration = unregistration?.catch(giveUpPushToken);
    await unregistration;
    const token = await readPushToken();
    if (!token) return;
    const showsSenders = nativeNotifications()?.supportsSenderAvatars === true;
    await rpc('notifications/registerPush', {
      token,
      ...(showsSenders && { presentation: 'android_sender' }),
    });
    await registerCallPushToken({ expoToken: token });
    registeredSession = session;
  } catch {
    // `catchUpPushRegistration` retries this.
  }
}

/**
 * Registers this device if that hasn't worked yet: the user may have allowed notifications later. Never
 * requests the permission.
 */
export function catchUpPushRegistration(): void {
  if (registeredSession !== currentSessionGeneration())
    registerPushToken({ asks: false }).catch(() => {});
}

/** Pending removal of the old token, which must complete before a new one is requested. */
let unregistration: Promise<void> | undefined;

/**
 * Unregisters the device, so that it gets no notifications of the previous account, even if the
 * server could not be notified. Never rejects: the next start without a session retries it.
 */
export function leavePushService(): void {
  if (!hasPushService()) return;
  registeredSession = undefined;
  unregistration = giveUpPushToken();
  unregistration.catch(() => {});
}

/** Push tokens for incoming calls: of the push service and of the device's call service. */
interface CallPushFields {
  expoToken?: string;
  voipToken?: string;
}

let registration: { generation: number; fields: CallPushFields; accepted?: string } | undefined;

/** Registers all tokens of this session for incoming calls. Rejects if the server refuses. */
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

/** Registers again when a session continues after the server was asked to remove its tokens. */
export function registerPushAgain(): void {
  if (registration) registration.accepted = undefined;
  registeredSession = undefined;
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

/** Persistent id of this installation, shared by all sessions. Rejects if it can't be stored. */
export const installationId = (): Promise<string> => installation.get(INSTALLATION_RECORD);
