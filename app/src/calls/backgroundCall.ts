import { createSerialQueue } from '@wemblix/client/state';

import { nativeNotifications } from '../notifications/nativeNotifications';

const START_LIMIT_MS = 5000;

/** The device must not hear of a later wish first. */
const inTurn = createSerialQueue(Number.POSITIVE_INFINITY);

/** Keeps the call alive behind other apps. False when the device does not, or takes too long. */
export async function startCallBackground(botName: string): Promise<boolean> {
  const native = nativeNotifications();
  if (!native?.startCall) return false;
  const started = inTurn(() => native.startCall!(botName)).catch(() => false);
  let timer: ReturnType<typeof setTimeout> | undefined;
  const limit = new Promise<boolean>((resolve) => {
    timer = setTimeout(() => resolve(false), START_LIMIT_MS);
  });
  const isStarted = await Promise.race([started, limit]);
  clearTimeout(timer);
  return isStarted;
}

export function stopCallBackground(): void {
  const native = nativeNotifications();
  if (native?.stopCall) inTurn(() => native.stopCall!()).catch(() => {});
}

/** The user hangs up in the system's own notification of the call. */
export function subscribeCallHangUp(listener: () => void): () => void {
  const subscription = nativeNotifications()?.addListener?.('onCallHangUp', listener);
  return () => subscription?.remove();
}
