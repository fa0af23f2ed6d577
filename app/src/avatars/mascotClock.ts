import { createMascotClocks, LOGO_AVATAR_CLOCK_SPAN_MS } from '@wemblix/client/avatars';
import { useEffect, useEffectEvent, useRef } from 'react';
import { type SharedValue, useSharedValue } from 'react-native-reanimated';

import { isTyping } from '../ui/typing';

const join = createMascotClocks(isTyping);

interface MascotClockOptions {
  /** How long it may keep a pose before anyone sees it jump. */
  stepMs?: number;
  /** May it stand still in the pose of that moment? Where nothing is said, it always moves. */
  mayRest?: (ms: number) => boolean;
}

/** A mascot's own time in milliseconds. It passes only while it runs and the mascot does not rest. */
export function useLogoAvatarClock(
  running: boolean,
  { stepMs = 50, mayRest }: MascotClockOptions = {},
): SharedValue<number> {
  const clock = useSharedValue(0);
  // Kept here too: this thread would have to wait for the shared value.
  const passed = useRef(0);
  const canRest = mayRest !== undefined;
  const mayRestAt = useEffectEvent((ms: number) => mayRest?.(ms) ?? false);
  useEffect(() => {
    if (!running) return;
    return join({
      stepMs,
      pass(ms) {
        passed.current = (passed.current + ms) % LOGO_AVATAR_CLOCK_SPAN_MS;
        clock.set(passed.current);
      },
      mayRest: canRest ? (inMs) => mayRestAt(passed.current + inMs) : undefined,
    });
  }, [running, stepMs, canRest, clock]);
  return clock;
}
