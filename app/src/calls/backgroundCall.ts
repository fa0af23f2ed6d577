import { requestDeadline, withAbort } from '@wemblix/client/server';
import { createSerialQueue } from '@wemblix/client/state';

import { nativeNotifications } from '../notifications/nativeNotifications';

const START_LIMIT_MS = 5000;

/** Starts and stops must reach the device in order. */
const inTurn = createSerialQueue(Number.POSITIVE_INFINITY);

/** Keeps the call running in the background. Resolves to false if the device refuses or takes too long. */
export async function startCallBackground(botName: string): Promise<boolean> {
  const native = nativeNotifications();
  if (!native?.startCall) return false;
  const { signal, dispose } = requestDeadline(START_LIMIT_MS, 'Request timed out');
  const started = inTurn(() => native.startCall!(botName));
  return withAbort(started, signal)
    .catch(() => false)
    .finally(dispose);
}

export function stopCallBackground(): void {
  const native = nativeNotifications();
  if (native?.stopCall) inTurn(() => native.stopCall!()).catch(() => {});
}

/** Called when the user hangs up in the system's notification of the call. */
export function subscribeCallHangUp(listener: () => void): () => void {
  const subscription = nativeNotifications()?.addListener?.('onCallHangUp', listener);
  return () => subscription?.remove();
}
