import { LOGO_AVATAR_CLOCK_SPAN_MS } from '@wemblix/client/avatars';
import { useEffect } from 'react';
import { type SharedValue, useSharedValue } from 'react-native-reanimated';

import { isTyping } from '../ui/typing';

// In a browser, mascots share their thread with the user's own typing. They all step together, from one
// timer, and nothing is drawn between two steps.

const STEP_MS = 50;
/** While somebody types, they move less often: each step is drawn before the next letter. */
const TYPING_STEP_MS = 250;

type Step = (passedMs: number) => void;
const mascots = new Set<Step>();
const shared = { timer: undefined as ReturnType<typeof setInterval> | undefined, lastStep: 0 };

function stepTogether() {
  const now = performance.now();
  const passed = now - shared.lastStep;
  if (isTyping() && passed < TYPING_STEP_MS) return;
  shared.lastStep = now;
  for (const step of mascots) step(passed);
}

/** Calls `step` with all others, until the returned function is called. */
function joinSteps(step: Step): () => void {
  if (mascots.size === 0) {
    shared.lastStep = performance.now();
    shared.timer = setInterval(stepTogether, STEP_MS);
  }
  mascots.add(step);
  return () => {
    mascots.delete(step);
    if (mascots.size === 0) clearInterval(shared.timer);
  };
}

/** A mascot's own time in milliseconds. It passes only while it runs. */
export function useLogoAvatarClock(running: boolean): SharedValue<number> {
  const clock = useSharedValue(0);
  useEffect(() => {
    if (!running) return;
    return joinSteps((passed) => {
      clock.value = (clock.value + passed) % LOGO_AVATAR_CLOCK_SPAN_MS;
    });
  }, [running, clock]);
  return clock;
}
