import type { VoiceStatus } from '@wemblix/schema/voice';
import { displayName } from '../server/displayIdentity';
import { requestDeadline, withAbort } from '../server/retry';

/** How a call can be held. */
export type VoiceCallPlan =
  /** The device speaks and listens. */
  | { kind: 'device'; transcribe: false }
  /** The server speaks; it also listens where it can. */
  | { kind: 'provider'; transcribe: boolean }
  /** Nothing can hear the user. */
  | { kind: 'dictation' }
  /** There is no voice: the user has to set one up. */
  | { kind: 'settings' };

type CallVoice = Pick<VoiceStatus, 'ready' | 'transcribe'>;

interface CallAbilities {
  loadDeviceVoiceEnabled: () => Promise<boolean>;
  /** Can the device listen? It may ask the user. */
  dictationAvailable: () => Promise<boolean>;
  loadVoiceStatus: () => Promise<CallVoice>;
}

export async function resolveVoiceCallPlan(abilities: CallAbilities): Promise<VoiceCallPlan> {
  const { loadDeviceVoiceEnabled, dictationAvailable, loadVoiceStatus } = abilities;
  const deviceVoice = await loadDeviceVoiceEnabled().catch(() => true);
  const deviceListens = deviceVoice && (await dictationAvailable());
  if (deviceListens) return { kind: 'device', transcribe: false };
  const { ready, transcribe } = await loadVoiceStatus();
  if (!ready) return { kind: deviceVoice ? 'dictation' : 'settings' };
  const isHeard = transcribe || (!deviceVoice && (await dictationAvailable()));
  return isHeard ? { kind: 'provider', transcribe } : { kind: 'dictation' };
}

/** Could the server listen if the device no longer does? */
export const probeProviderTranscribe = (
  loadVoiceStatus: () => Promise<CallVoice>,
): Promise<boolean> =>
  loadVoiceStatus().then(
    ({ ready, transcribe }) => ready && transcribe,
    () => false,
  );

const NAME_WAIT_MS = 500;

/** The user's first name. A greeting does not wait long for it. */
export async function loadCallCallerName(
  loadMe: () => Promise<{ name?: string | null }>,
): Promise<string | undefined> {
  const { signal, dispose } = requestDeadline(NAME_WAIT_MS, 'Request timed out');
  try {
    const me = await withAbort(loadMe(), signal);
    return displayName(me.name, '').trim().split(/\s+/)[0] || undefined;
  } catch {
    return undefined;
  } finally {
    dispose();
  }
}
