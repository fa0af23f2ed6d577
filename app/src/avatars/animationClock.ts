import { createMascotClocks, LOGO_AVATAR_CLOCK_SPAN_MS } from '@wemblix/client/avatars';
import { useEffect, useEffectEvent, useRef } from 'react';
import { type SharedValue, useSharedValue } from 'react-native-reanimated';

import { isTyping } from '../ui/typing';

/**
 * Returns the interval between frames, in which an avatar moves by about one point. More frames
 * would use much more CPU time without a visible difference.
 */
export const avatarStepMs = (size: number) => Math.min(50, 3000 / size);
/** The minimum interval while the user is typing, so that text input isn't delayed. */
const TYPING_STEP_MS = 250;
/** A list is scrolling if the last scroll event was within this time. */
const SCROLL_PAUSE_MS = 500;

let lastScroll = Number.NEGATIVE_INFINITY;

/**
 * Called for each scroll event of a list with avatars, which then stop: Android redraws them in
 * software, which would delay the list.
 */
export function noteAvatarScroll(): void {
  lastScroll = performance.now();
}

export const isAvatarScrolling = () => performance.now() - lastScroll < SCROLL_PAUSE_MS;

/** Advances the time of an avatar until the returned function is called. */
export const joinAvatarClock = createMascotClocks(() => {
  if (isAvatarScrolling()) return Number.POSITIVE_INFINITY;
  return isTyping() ? TYPING_STEP_MS : 0;
});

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
    return joinAvatarClock({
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
