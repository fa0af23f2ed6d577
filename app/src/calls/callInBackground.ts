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
 * Keeps the call alive behind other apps. The device takes it only once the microphone is allowed,
 * which the call itself may still be asking for; until then the screen stays on.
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

  // biome-ignore lint/correctness/useExhaustiveDependencies: each phase is a new chance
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
