import { useEffect, useRef, useState } from 'react';

import { isMicrophoneAllowed } from '../platform/audioRecorder';
import { keepScreenAwake } from '../platform/keepAwake';
import { setVoiceBackgroundPlayback } from '../voice/speechEngine';
import { startCallBackground, stopCallBackground, subscribeCallHangUp } from './backgroundCall';
import { endCall } from './callController';
import type { CallSessionSnapshot } from './callStore';

const RETRY_MS = 3000;
const MOST_TRIES = 21;

/**
 * Keeps the call running in the background. This needs microphone permission, which the call may still be
 * requesting: until it is granted, the screen stays on.
 */
export function useCallInBackground({ botId, botName, phase }: CallSessionSnapshot): void {
  const startedFor = useRef<string>(undefined);
  const [hasStarted, setStarted] = useState(false);

  useEffect(() => {
    const unsubscribe = subscribeCallHangUp(endCall);
    setVoiceBackgroundPlayback(true);
    return () => {
      unsubscribe();
      setVoiceBackgroundPlayback(false);
      stopCallBackground();
    };
  }, []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: retries when the phase changes
  useEffect(() => {
    if (startedFor.current === botId) return;
    let isOver = false;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const attempt = async (tries: number) => {
      const isStarted = (await isMicrophoneAllowed()) && (await startCallBackground(botName));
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
