import type { LiveCallDeviceAudioState } from '@wemblix/schema/voice';

import type { LiveAudioStatus } from '../platform/liveAudio';

const MOST_REPORTS = 20;
const MAX_REASON_LENGTH = 80;
const MAX_ROUTE_LENGTH = 40;

/** Returns a function that reports changes of the device's audio state to the server, up to a limit. */
export function createDeviceReports(send: (message: object) => boolean) {
  let last: string | undefined;
  let count = 0;
  return (status: LiveAudioStatus & { state: LiveCallDeviceAudioState }) => {
    const { state, voiceProcessing } = status;
    const reason = status.reason?.slice(0, MAX_REASON_LENGTH) || undefined;
    const route = status.route?.slice(0, MAX_ROUTE_LENGTH) || undefined;
    const key = `${state}:${reason ?? ''}`;
    if (key === last || count >= MOST_REPORTS) return;
    if (!send({ type: 'device_audio', state, reason, voiceProcessing, route })) return;
    last = key;
    count += 1;
  };
}
