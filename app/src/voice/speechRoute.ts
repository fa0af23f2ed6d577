import { createSerialQueue } from '@wemblix/client/state';

import { readStored, writeStored } from '../platform/secureStore';
import { rpc } from '../server/procedureCall';

/** What the user chose in the voice settings, for reading aloud and for calls alike. */
export const DEVICE_VOICE_KEY = 'wemblet.device-voice';
/** Until then: what suited the server when it was first asked. */
const DEFAULT_KEYS = {
  read: 'wemblet.device-voice-default.read',
  call: 'wemblet.device-voice-default.call',
};

const inTurn = createSerialQueue(Number.POSITIVE_INFINITY);
/** A choice made while an older one is being read holds. */
let saves = 0;

/** Does the device itself speak, and not the server? */
export async function loadDeviceVoiceEnabled(purpose?: 'call'): Promise<boolean> {
  const defaultKey = DEFAULT_KEYS[purpose ?? 'read'];
  for (;;) {
    const savesBefore = saves;
    const isOutdated = () => saves !== savesBefore;
    const chosen = await readStored(DEVICE_VOICE_KEY);
    if (chosen) return chosen === '1';
    const usual = await readStored(defaultKey);
    if (isOutdated()) continue;
    if (usual) return usual === '1';

    const input = purpose ? { purpose } : ({ scope: 'account' } as const);
    const status = await rpc('voice/status', input).catch(() => undefined);
    if (!status) return true;
    if (isOutdated()) continue;
    await inTurn(() => writeStored(defaultKey, status.ready ? '0' : '1')).catch(() => {});
    return !status.ready;
  }
}

/** Fails when the device does not keep the choice. */
export function saveDeviceVoiceEnabled(enabled: boolean): Promise<void> {
  saves += 1;
  return inTurn(() => writeStored(DEVICE_VOICE_KEY, enabled ? '1' : '0'));
}
