import type { VoiceStatus } from '@wemblix/schema/voice';
import { displayName } from '../server/displayIdentity';
import { requestDeadline, withAbort } from '../server/retry';

/** Who speaks and who recognizes speech in a call. */
export type VoiceCallPlan =
  /** The device does both. */
  | { kind: 'device'; transcribe: false }
  /** The server speaks. It also transcribes the user if `transcribe` is true; otherwise the device does. */
  | { kind: 'provider'; transcribe: boolean }
  /** No speech recognition is available. */
  | { kind: 'dictation' }
  /** No voice is available until the user sets one up. */
  | { kind: 'settings' };

type CallVoice = Pick<VoiceStatus, 'ready' | 'transcribe'>;

interface CallAbilities {
  loadDeviceVoiceEnabled: () => Promise<boolean>;
  /** Resolves to true if the device can recognize speech. May request permission from the user. */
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

/** Resolves to true if the server can transcribe speech. */
export const probeProviderTranscribe = (
  loadVoiceStatus: () => Promise<CallVoice>,
): Promise<boolean> =>
  loadVoiceStatus().then(
    ({ ready, transcribe }) => ready && transcribe,
    () => false,
  );

const NAME_WAIT_MS = 500;

/** Resolves to the user's first name, or to undefined after a short timeout: the greeting waits for it. */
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
