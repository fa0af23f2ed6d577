import { createMascotClocks, LOGO_AVATAR_CLOCK_SPAN_MS } from '@wemblix/client/avatars';
import { useEffect, useEffectEvent, useRef } from 'react';
import { type SharedValue, useSharedValue } from 'react-native-reanimated';

import { isTyping } from '../ui/typing';

const join = createMascotClocks(isTyping);

interface MascotClockOptions {
  /** Interval between frames. */
  stepMs?: number;
  /** Returns whether the animation may pause at this time. By default, it never pauses. */
  mayRest?: (ms: number) => boolean;
}

/** Returns the time of an animation in milliseconds, which stops while it is paused. */
export function useLogoAvatarClock(
  running: boolean,
  { stepMs = 50, mayRest }: MascotClockOptions = {},
): SharedValue<number> {
  const clock = useSharedValue(0);
  // Stored here too, because reading the shared value would block the JS thread.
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
