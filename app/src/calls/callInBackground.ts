import { requestDeadline, withAbort } from '@wemblix/client/server';
import { createSerialQueue } from '@wemblix/client/state';
import { useEffect, useRef, useState } from 'react';

import { nativeNotifications } from '../notifications/nativeNotifications';
import { isMicrophoneAllowed } from '../platform/audioRecorder';
import { keepScreenAwake } from '../platform/keepAwake';
import { setVoiceBackgroundPlayback } from '../voice/speechEngine';
import { endCall } from './callController';
import type { CallSessionSnapshot } from './callStore';

const START_LIMIT_MS = 5000;
const RETRY_MS = 3000;
const MOST_TRIES = 21;

/** Starts and stops must reach the device in order. */
const inTurn = createSerialQueue(Number.POSITIVE_INFINITY);

/** Resolves to false if the device refuses or takes too long. */
async function startInBackground(botName: string): Promise<boolean> {
  const native = nativeNotifications();
  if (!native?.startCall) return false;
  const { signal, dispose } = requestDeadline(START_LIMIT_MS, 'Request timed out');
  const started = inTurn(() => native.startCall!(botName));
  return withAbort(started, signal)
    .catch(() => false)
    .finally(dispose);
}

function stopInBackground() {
  const native = nativeNotifications();
  if (native?.stopCall) inTurn(() => native.stopCall!()).catch(() => {});
}

/**
 * Keeps the call running in the background. This needs microphone permission, which the call may still be
 * requesting: until it is granted, the screen stays on.
 */
export function useCallInBackground({ botId, botName, phase }: CallSessionSnapshot): void {
  const startedFor = useRef<string>(undefined);
  const [hasStarted, setStarted] = useState(false);

  useEffect(() => {
    // The user can also hang up in the system's notification of the call.
    const hangUps = nativeNotifications()?.addListener?.('onCallHangUp', endCall);
    setVoiceBackgroundPlayback(true);
    return () => {
      hangUps?.remove();
      setVoiceBackgroundPlayback(false);
      stopInBackground();
    };
  }, []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: retries when the phase changes
  useEffect(() => {
    if (startedFor.current === botId) return;
    let isOver = false;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const attempt = async (tries: number) => {
      const isStarted = (await isMicrophoneAllowed()) && (await startInBackground(botName));
      if (isOver) return;
      if (isStarted) {
        startedFor.current = botId;
        setStarted(true);
      } else if (tries < MOST_TRIES) {
        timer = setTimeout(() => void attempt(tries + 1).catch(() => {}), RETRY_MS);
      }
    };
    attempt(1).catch(() => {});
    return () => {
      isOver = true;
      clearTimeout(timer);
    };
  }, [botId, botName, phase]);

  useEffect(() => {
    if (!hasStarted) return keepScreenAwake('wemblet-call');
  }, [hasStarted]);
}
