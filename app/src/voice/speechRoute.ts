import { createSerialQueue } from '@wemblix/client/state';

import { readStored, writeStored } from '../platform/secureStore';
import { rpc } from '../server/procedureCall';

/** The user's choice in the voice settings, for reading aloud and for calls. */
export const DEVICE_VOICE_KEY = 'wemblet.device-voice';
/** The defaults until the user chooses, derived from the server's first voice status. */
const DEFAULT_KEYS = {
  read: 'wemblet.device-voice-default.read',
  call: 'wemblet.device-voice-default.call',
};

const inTurn = createSerialQueue(Number.POSITIVE_INFINITY);
/** Incremented by each save, to detect a choice that is made while an older one is being read. */
let saves = 0;

/** Resolves to true if the device speaks, and to false if the server does. */
export async function loadDeviceVoiceEnabled(purpose?: 'call'): Promise<boolean> {
  const defaultKey = DEFAULT_KEYS[purpose ?? 'read'];
  for (;;) {
    const savesBefore = saves;
    const isOutdated = () => saves !== savesBefore;
    const chosen = await readStored(DEVICE_VOICE_KEY);
    if (chosen) return chosen === '1';
    const storedDefault = await readStored(defaultKey);
    if (isOutdated()) continue;
    if (storedDefault) return storedDefault === '1';

    const input = purpose ? { purpose } : ({ scope: 'account' } as const);
    const status = await rpc('voice/status', input).catch(() => undefined);
    if (!status) return true;
    if (isOutdated()) continue;
    await inTurn(() => writeStored(defaultKey, status.ready ? '0' : '1')).catch(() => {});
    return !status.ready;
  }
}

/** Rejects if the device can't store the choice. */
export function saveDeviceVoiceEnabled(enabled: boolean): Promise<void> {
  saves += 1;
  return inTurn(() => writeStored(DEVICE_VOICE_KEY, enabled ? '1' : '0'));
}
